import { DateTimeHelper } from '../core/date-time-helper';
import type { Statement } from '../database/connection';
import { quoted } from '../database/table-info';
import { unsent } from './row-markers';

/** Earlier than any change: a row that comes back counts as changed, also when nobody has touched it meanwhile. */
const LONG_AGO = '1970-01-01 00:00:00';

/**
 * Marks rows as deleted that are gone on the back end, or no longer meant for this user. Nothing of that is sent. `which`
 * is the condition of the rows, with the uuids as a JSON list.
 */
export const hiding = (
  table: string,
  uuids: string[],
  which = 'uuid IN (SELECT value FROM json_each(?2))',
): Statement => ({
  sql:
    `UPDATE ${quoted(table)} SET deleted_at = ?1, updated_at = '${LONG_AGO}' ` +
    `WHERE ${which} AND deleted_at IS NULL AND NOT ${unsent(quoted(table))}`,
  values: [DateTimeHelper.utcSqlDateTimeString(), JSON.stringify(uuids)],
});
