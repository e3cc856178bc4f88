/** Small pieces of SQL that many statements need. Table names are fixed texts of the code. */

/** The ids of the records here that the back end knows and that are not deleted. */
export const liveIds = (table: string) => `SELECT id FROM ${table} WHERE id IS NOT NULL AND deleted_at IS NULL`;
