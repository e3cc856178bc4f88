import { inject, Injectable } from '@angular/core';
import { DatabaseService } from '../../database/database.service';
import { KeyValueStore } from '../../platform/key-value-store';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';

/** How many of each product a distributor has, by product id. A product that is missing is one nobody knows about. */
export type Stock = ReadonlyMap<number, number>;

/** The distributors through which orders are delivered: accounts that the user is linked to. */
@Injectable({ providedIn: 'root' })
export class DistributorService {
  private readonly database = inject(DatabaseService);
  private readonly storage = inject(KeyValueStore);
  private readonly users = inject(AuthenticatedUserService);

  /** The one that the user chose last, on any order: new orders begin with it as long as he may order through it. */
  async lastChosen(): Promise<number | null> {
    const [distributor] = await this.database.rows({
      sql:
        'SELECT account.id FROM accounts AS account JOIN user_distributors AS link ON link.account_id = account.id ' +
        'WHERE account.id = ? AND account.deleted_at IS NULL AND link.deleted_at IS NULL',
      values: [Number(await this.storage.get(await this.lastChosenKey())) || null],
    });
    return (distributor?.[0] as number | undefined) ?? null;
  }

  async rememberChoice(id: number): Promise<void> {
    await this.storage.set(await this.lastChosenKey(), String(id));
  }

  async stockOf(distributorId: number | null | undefined): Promise<Stock> {
    const rows = await this.database.rows({
      sql: 'SELECT product_id, quantity FROM distributor_stocks WHERE account_id = ? AND deleted_at IS NULL ORDER BY id',
      values: [distributorId ?? null],
    });
    return new Map(rows as [number, number][]);
  }

  private async lastChosenKey(): Promise<string> {
    return `${(await this.users.getAuthenticatedUserP())?.username}:last_distributor_id`;
  }
}
