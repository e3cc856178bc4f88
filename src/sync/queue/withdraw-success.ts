import type { Statement } from '../../database/connection';

/**
 * Takes the notice of success from all jobs of a record, also from one that runs: its user has changed his mind, and they
 * would tell of what has not happened.
 */
export const withdrawSuccess = (uuid: string): Statement => ({
  sql:
    "UPDATE queued_jobs SET finish_message = json_remove(finish_message, '$.success') " +
    "WHERE json_extract(payload, '$.eventParams.uuid') = ?",
  values: [uuid],
});
