import type { Connection } from '../database/connection';
import type { TableInfo } from '../database/table-info';
import type { RemoteRow } from './remote-api.service';
import { confirmSent } from './row-push';

/** Columns in which a call sets 1 until the back end has answered it. */
export type OwedCall = 'request_approval' | 'recall_approval' | 'request_cancellation';

/** What only the back end decides, and an answer tells. */
const DECIDED_THERE = ['id', 'approval_status_id', 'submitted_at', 'sent_cancellation_at'];

/** Writes the answer to a call back like that of a push: what was edited since `row` was read stays to be sent. */
export async function settleCall(
  connection: Connection,
  table: TableInfo,
  row: object,
  call: OwedCall,
  answer: RemoteRow,
): Promise<void> {
  if (!answer['uuid']) return;
  // What needs nobody's consent is cancelled at once.
  const decided =
    call === 'request_cancellation' ? [...DECIDED_THERE, 'status_id', 'cancellation_reason'] : DECIDED_THERE;
  const told = decided.filter((name) => table.places.has(name) && name in answer);
  await confirmSent(connection, { table, idFields: [...told, call] }, row as RemoteRow, { ...answer, [call]: 0 });
}
