import { inject, Injectable, Injector } from '@angular/core';
import { ModelServices } from '../services/model-services';
import type { RecordSender } from './record-sender';
import { SINGLE_ENTITY_SYNC_HANDLERS } from './senders-by-table';

/** Finds what sends the records of each table. */
@Injectable({ providedIn: 'root' })
export class RecordSenders {
  private readonly injector = inject(Injector);
  private readonly services = inject(ModelServices);

  has(table: string): boolean {
    return !!SINGLE_ENTITY_SYNC_HANDLERS[table];
  }

  /** Nothing as long as the table cannot be sent. */
  async find(table: string): Promise<RecordSender | null> {
    const handler = SINGLE_ENTITY_SYNC_HANDLERS[table];
    if (typeof handler === 'function') return this.injector.get(await handler());
    return handler ? this.services.find(handler) : null;
  }
}
