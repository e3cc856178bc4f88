import type { SyncableEntity } from '../../database/entity';
import { isUnknown } from '../../sync/row-markers';

/**
 * The row to use when a choice is made again: the one that is not deleted, else a deleted one. But none whose deletion
 * may have reached the back end: that never takes its uuid again, and the choice would be lost.
 */
export const rowToTakeBack = <Row extends SyncableEntity>(rows: Row[]): Row | undefined =>
  rows.find(({ deleted_at }) => !deleted_at) ?? rows.find(({ synced_at }) => !isUnknown(synced_at));
