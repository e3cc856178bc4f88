import { inject, Injectable } from '@angular/core';
import { Address } from '../../database/entities/accounts/address';
import { RelationshipTypeName } from '../../database/entities/accounts/relationship-type';
import { NOT_DELETED } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { changedSince, type RemoteQuery } from '../../sync/remote-query';
import { LOCAL_ACCOUNTS } from './local-accounts';
import { OwnerDelegationService } from '../users/owner-delegation.service';

/** An account whose addresses an order may be sent to. */
export interface ShipToQuery {
  accountId: number;
  sapId?: string | null;
}

/** All addresses of the ship-to accounts, apart from those that are the account itself by their SAP id. */
const SHIP_TO_ADDRESSES = `
  SELECT address.id FROM account_relationships AS relationship
  JOIN relationship_types AS type ON type.id = relationship.relationship_type_id AND type.deleted_at IS NULL
  JOIN accounts AS account ON account.id = relationship.rel_account_id AND account.deleted_at IS NULL
  JOIN addresses AS address ON address.account_id = account.id AND address.deleted_at IS NULL
  WHERE relationship.account_id = ? AND relationship.deleted_at IS NULL AND type.name = ?
    AND account.sap_id NOT IN ('', ?) AND address.id IS NOT NULL`;

@Injectable({ providedIn: 'root' })
export class AddressService extends BaseRemoteModelService<Address> {
  private readonly ownerDelegationService = inject(OwnerDelegationService);

  readonly modelType = Address;
  readonly tableAlias = 'address';
  readonly modelApiPath = 'addresses';
  readonly modelStorageKey: string = 'addresses';
  override readonly limit = 1000;
  protected override readonly isNamedElsewhere = true;

  protected override parents(): ParentRows | undefined {
    return LOCAL_ACCOUNTS;
  }

  protected override window(since: string): RemoteQuery | undefined {
    return changedSince(since, 'account.updated_at');
  }

  /** The addresses that an order of the account may be sent to, by their text. */
  async getShipToAddresses(query: ShipToQuery): Promise<Address[]> {
    return this.findLocalWhereP({
      condition: 'AND',
      rules: [NOT_DELETED, { property: 'id', operator: 'in', value: await this.getShipToAddressIds(query) }],
      orderBy: { sort: 'address' },
    });
  }

  /** Those of its ship-to accounts; its own main address only if the user owns it or acts for its owner. */
  async getShipToAddressIds({ accountId, sapId }: ShipToQuery): Promise<number[]> {
    const rows = await this.databaseService.rows({
      sql: SHIP_TO_ADDRESSES,
      values: [accountId, RelationshipTypeName.SHIP_TO, sapId ?? ''],
    });
    const ids = rows.map(([id]) => id as number);
    if (!(await this.actsFor(accountId))) return ids;
    const main = await this.findOneLocalP({ account_id: accountId, main_address: 1, deleted_at: null });
    return main?.id ? [...ids, main.id] : ids;
  }

  private async actsFor(accountId: number): Promise<boolean> {
    const user = await this.users.getAuthenticatedUserP();
    const values = [accountId, user?.id ?? null];
    const owned = await this.databaseService.rows({
      sql: 'SELECT 1 FROM accounts WHERE id = ? AND owner_id = ?',
      values,
    });
    return owned.length > 0 || (await this.ownerDelegationService.checkIfAccountIsDelegated(accountId)) !== null;
  }
}
