import type { Permission } from '../src/session/permission';
import type { Row } from './table';

/** Only the type comes from the app, so that the back end starts without a screen framework. */
export type PermissionName = `${Permission}` | `read_accounts_field_${string}`;

/** Whether a row of the users carries one of the permissions. */
export function holds(user: Row, ...names: PermissionName[]): boolean {
  const held = (user['permissions'] as { data: PermissionName[] } | null)?.data ?? [];
  return names.some((name) => held.includes(name));
}
