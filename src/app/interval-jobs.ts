import { ApprovalStatus } from '../database/entities/approvals/approval';
import { DirectOrder } from '../database/entities/orders/direct-order';
import { Specification } from '../database/entities/specifications/specification';
import type { DatabaseService } from '../database/database.service';
import type { EntityClass, PlainEntity } from '../database/entity';
import type { User } from '../database/entities/users/user';
import { NOT_DELETED, type WhereRule } from '../database/where-query';
import type { KeyValueStore } from '../platform/key-value-store';

export interface IntervalJobSources {
  databaseService: DatabaseService;
  storage: KeyValueStore;
  user: User;
}

/** A job that is queued whenever its time comes and there is something for it to do. */
export interface IntervalJob {
  name: string;
  event: string;
  /** Milliseconds. */
  period: number;
  /** Not queued while the device is offline. */
  onlyOnline: boolean;
  maxRetries?: number;
  /** The job's parameters; nothing when there is nothing to do. */
  find(sources: IntervalJobSources): Promise<Record<string, unknown> | null>;
}

export const INTERVAL_JOBS: IntervalJob[] = [
  {
    name: 'in_approve_orders_update',
    event: 'checkForApprovalDirectOrders',
    period: 180_000,
    onlyOnline: true,
    find: (sources) => whenInApproval(sources, DirectOrder),
  },
  {
    name: 'in_approve_specifications_update',
    event: 'checkForApprovalSpecifications',
    period: 20_000,
    onlyOnline: true,
    find: (sources) => whenInApproval(sources, Specification, [NOT_DELETED]),
  },
  {
    name: 'fetch_remote_deleted_objects',
    event: 'removeRemoteDeletedObjectsLocally',
    period: 10_000,
    onlyOnline: false,
    maxRetries: 1,
    find: async ({ storage, user }) => {
      const position = await storage.get<string | number>(`${user.username}.todelete.tmp`);
      return position === null ? null : { index: Number(position) };
    },
  },
];

/** Whether records wait for approval. Deleted orders count: the back end still decides about them. */
async function whenInApproval(
  { databaseService }: IntervalJobSources,
  type: EntityClass<PlainEntity>,
  also: WhereRule[] = [],
) {
  const rules = [{ property: 'approval_status_id', operator: '=', value: ApprovalStatus.IN_APPROVAL }, ...also];
  const count = await databaseService.getRepository(type).count({ condition: 'AND', rules });
  return count > 0 ? { uiFeedback: true } : null;
}
