import { Country } from '../database/entities/system/standard-list-item';
import type { User } from '../database/entities/users/user';

/** The countries that screens name by code; any other code matches no user. */
const COUNTRY_IDS: Record<string, number | undefined> = { BE: Country.BELGIUM, NL: Country.NETHERLANDS };

export type PermissionOperator = 'AND' | 'OR';

export interface PermissionRule {
  permissions: string[];
  operator?: PermissionOperator;
  hideForCountry?: string | string[];
  hideForRole?: string | string[];
}

/** Whether a user sees what the rule guards. A country or role that hides it wins over every permission. */
export function isPermitted(user: User | null, rule: PermissionRule): boolean {
  if (!user) return false;
  const countries = [rule.hideForCountry ?? []].flat().map((code) => COUNTRY_IDS[code]);
  if (user.country_id != null && countries.includes(user.country_id)) return false;
  if (user.hasRoles(rule.hideForRole ?? [])) return false;
  return user.hasPermissions(rule.permissions, rule.operator);
}
