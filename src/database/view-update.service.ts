import { Injectable } from '@angular/core';
import { StateStore } from '../core/state-store';

/** Uuids of the rows last written, each with its table; a row without uuid stands under its table's name. */
export type UuidsMap = Record<string, string>;

/** Tells screens which rows were written last, so that they reload when they show them. */
@Injectable({ providedIn: 'root' })
export class ViewUpdateService extends StateStore<{ uuidsMap: UuidsMap }> {
  readonly uuidsMap$ = this.select(({ uuidsMap }) => uuidsMap);

  constructor() {
    super({ uuidsMap: {} });
  }

  /** Every call tells the screens, also one that repeats the map before. */
  setUUidsMap({ uuidsMap }: { uuidsMap: UuidsMap }): void {
    this.setState({ uuidsMap: { ...uuidsMap } });
  }
}
