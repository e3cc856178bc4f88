const LIVE = 'SELECT id FROM surveys WHERE id IS NOT NULL AND deleted_at IS NULL';

/** The ids of the surveys here, in a column `id`: fixed SQL. */
export const LOCAL_SURVEYS = LIVE;

/** Those that are answered at every visit to a store of their types. */
export const LOCAL_STORE_SURVEYS = `${LIVE} AND ifnull(sfa_store_types_ids, '') NOT IN ('', '[]')`;
