import type { Injector, Type } from '@angular/core';
import type { BackendData } from '../../dev-server/data';
import type { SyncableEntity } from '../../src/database/entity';
import type { RecordSender } from '../../src/jobs/record-sender';
import type { BaseRemoteModelService } from '../../src/sync/base-remote-model.service';

/** A table in which a history writes. */
export interface Part {
  table: string;
  /** The column into which each edit writes a number of its own. */
  column: string;
  /** The column with the uuid of the record that the row belongs to; missing for the records themselves. */
  record?: string;
  /** It is not deleted alone. */
  staysWithRecord?: boolean;
}

/** What a history is about: records of one kind, with what belongs to them. */
export interface Subject {
  /** The first is the table of the records. */
  parts: Part[];
  /** What brings the tables up to date, in the order of a synchronisation. */
  services: Type<BaseRemoteModelService<SyncableEntity>>[];
  /** What sends one record whole. */
  sender: Type<Pick<RecordSender, 'unsentUuids'> & { push(uuid: string): Promise<unknown> }>;
  /** The method by which changes are sent. */
  change: 'PATCH' | 'POST';
  /** What must be on the back end before. */
  prepare?(data: BackendData): void;
  /** Saves a new record on the device, with the number in each of its parts. */
  create(app: Injector, mark: number): Promise<unknown>;
  createThere(data: BackendData, mark: number): void;
}
