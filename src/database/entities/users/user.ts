import { integer, text } from 'drizzle-orm/sqlite-core';
import { readJson } from '../../../core/read-json';
import { entity, jsonText, syncableTable } from '../../entity';

export enum UserBusinessArea {
  COATINGS = 'COATINGS',
  DECO = 'DECO',
}

/** Whoever can log in may use what asks for this permission alone. */
const APP_DEFAULT = 'app_default';

export const users = syncableTable('users', {
  email: text().notNull(),
  username: text().notNull(),
  firstname: text().notNull(),
  lastname: text().notNull(),
  fullname: text().notNull(),
  phoneno1: text(),
  country_id: integer().notNull(),
  region_id: integer(),
  city: text(),
  province: text(),
  position: text(),
  language_id: integer(),
  manager_id: integer(),
  assigned_roles: jsonText(),
  business_area: text(),
  is_active: integer(),
  currency_id: integer(),
  /** Needed to find users who may approve. A record of the back end holds the list itself, a row its JSON text. */
  permissions: jsonText().$type<string | { data: string[] }>(),
});

/** A user of the back end. Only the record of the logged user carries the fields that are no columns. */
export class User extends entity(users) {
  declare roles?: { data: string[] } | null;
  /** Uuids of the system sets that the user may choose for a specification. */
  declare system_set_ids?: string[] | null;
  declare timezone?: string | null;
  /** His user name of today, where `username` is only the one under which his data are stored on this device. */
  declare renamed_to?: string | null;
  /** There only when a read joined them; the first two are translation keys. */
  declare region_i18n_key?: string | null;
  declare language_i18n_key?: string | null;
  declare manager_fullname?: string | null;

  get systemSetIds(): string[] {
    return this.system_set_ids ?? [];
  }

  getRoles(): string[] {
    return this.roles?.data ?? [];
  }

  getPermissions(): string[] {
    const held =
      typeof this.permissions === 'string' ? readJson<{ data: string[] }>(this.permissions) : this.permissions;
    return held?.data ?? [];
  }

  hasRoles(roles: string | string[], mode: 'AND' | 'OR' = 'OR'): boolean {
    return holds(this.getRoles(), [roles].flat(), mode);
  }

  hasPermissions(permissions: string[], mode: 'AND' | 'OR' = 'AND'): boolean {
    if (permissions.length === 1 && permissions[0] === APP_DEFAULT) return true;
    return holds(this.getPermissions(), permissions, mode);
  }
}

/** Asking for nothing is never granted. */
function holds(held: string[], asked: string[], mode: 'AND' | 'OR'): boolean {
  const isHeld = (name: string) => held.includes(name);
  return mode === 'OR' ? asked.some(isHeld) : asked.length > 0 && asked.every(isHeld);
}
