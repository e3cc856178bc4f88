import { inject, Injectable } from '@angular/core';
import { AppName, AppStateService } from '../../core/app-state.service';
import { and, rule } from '../../sync/remote-query';
import type { StagedRows } from '../../sync/staged-rows';
import { AddressService } from './address.service';

/** The addresses that the user works with. Each synchronisation reads all of them, whenever they were changed. */
@Injectable({ providedIn: 'root' })
export class MyAddressesService extends AddressService {
  private readonly appState = inject(AppStateService);

  override readonly readPath = 'mobile-app/my-addresses';
  override readonly modelStorageKey = 'my-addresses';
  protected override readonly findsGone = 'by rows';

  protected override parents(): undefined {
    return undefined;
  }

  protected override window(): undefined {
    return undefined;
  }

  /** Those of a customer who went to a colleague stay as long as the customer does. */
  protected override async notBrought(rows: StagedRows): Promise<number[]> {
    const sql =
      'SELECT id, account_id FROM addresses WHERE deleted_at IS NULL AND id IN (SELECT value FROM json_each(?))';
    const values = [JSON.stringify(await super.notBrought(rows))];
    const addresses = (await this.databaseService.rows({ sql, values })) as [number, number][];
    if (!addresses.length) return [];
    const query = and(rule('id', 'in', [...new Set(addresses.map(([, account]) => account))]));
    const accounts = await this.findRemoteP({ query, fields: ['id'], appends: ['false'] }, 'mobile-app/my-accounts');
    return addresses.filter(([, account]) => accounts.some(({ id }) => Number(id) === account)).map(([id]) => id);
  }

  /** In "Pellix SFA" only the addresses of accounts that the user works with stay. */
  protected override ownPath(): string {
    return this.appState.state.appInfo?.name === AppName.SFA ? this.readPath : super.ownPath();
  }
}
