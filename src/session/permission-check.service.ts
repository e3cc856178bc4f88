import { inject, Injectable } from '@angular/core';
import { DatabaseService } from '../database/database.service';
import { StandardListItem } from '../database/entities/system/standard-list-item';
import { LocalTable } from '../database/local-table';
import { AuthenticatedUserService } from './authenticated-user.service';

/** What the stored user may do. Also the base of the services that decide what a screen hides. */
@Injectable({ providedIn: 'root' })
export class BasePermissionCheckService {
  protected readonly authService = inject(AuthenticatedUserService);
  private readonly standardList = new LocalTable(inject(DatabaseService), StandardListItem, 'std_list_item');

  /** One member for each given value. */
  async hasPermission<Value extends string>(list: Value[]): Promise<Record<Value, boolean>> {
    const held = (await this.authService.getAuthenticatedUserP())?.getPermissions() ?? [];
    return Object.fromEntries(list.map((value) => [value, held.includes(value)])) as Record<Value, boolean>;
  }

  async can(permission: string): Promise<boolean> {
    return (await this.hasPermission([permission]))[permission];
  }

  /** Of a list of roles one is enough. */
  async hasRole(roles: string | string[]): Promise<boolean> {
    return !!(await this.authService.getAuthenticatedUserP())?.hasRoles(roles);
  }

  /** Countries by their names in the standard list, such as "France". */
  async isFromCountry(names: string | string[]): Promise<boolean> {
    const countries = await this.standardList.find({ type: 'SelectionCountries' });
    const id = (await this.authService.getAuthenticatedUserP())?.country_id;
    return id != null && countries.some((country) => country.id === id && [names].flat().includes(country.value));
  }
}

@Injectable({ providedIn: 'root' })
export class DefaultPermissionsService extends BasePermissionCheckService {
  async hide(): Promise<boolean> {
    return true;
  }
}
