import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { StateStore } from '../core/state-store';

/** Uuids of the rows last written, each with its table; a row without uuid stands under its table's name. */
export type UuidsMap = Record<string, string>;

/** A row that has got another uuid, since the back end does not take the first one. */
export interface RenewedRow {
  before: string;
  now: string;
}

/** Tells screens which rows were written last, so that they reload when they show them. */
@Injectable({ providedIn: 'root' })
export class ViewUpdateService extends StateStore<{ uuidsMap: UuidsMap }> {
  readonly uuidsMap$ = this.select(({ uuidsMap }) => uuidsMap);
  private readonly renewals = new Subject<RenewedRow>();
  /** For screens with input that belongs to a row: by now another row may have its first uuid. */
  readonly renewed$ = this.renewals.asObservable();

  constructor() {
    super({ uuidsMap: {} });
  }

  /** Every call tells the screens, also one that repeats the map before. */
  setUUidsMap({ uuidsMap }: { uuidsMap: UuidsMap }): void {
    this.setState({ uuidsMap: { ...uuidsMap } });
  }

  /** Tells of the rows written in each table: by their uuids, or of the whole table where none are named. */
  wrote(rows: Record<string, readonly string[]>): void {
    const uuidsMap: UuidsMap = {};
    for (const [table, uuids] of Object.entries(rows)) {
      for (const key of uuids.length ? uuids : [table]) uuidsMap[key] = table;
    }
    this.setUUidsMap({ uuidsMap });
  }

  renewed(table: string, row: RenewedRow): void {
    this.renewals.next(row);
    this.wrote({ [table]: [row.before, row.now] });
  }
}
