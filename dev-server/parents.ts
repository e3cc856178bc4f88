import type { BackendData } from './data';
import type { Row, RowValues } from './table';

/** Rows of `table` name their parent in `<link>_uuid`; its id belongs into `<link>_id`. */
const LINKS = [
  { table: 'visits', link: 'visit_plan', parent: 'visit_plans' },
  { table: 'calendar_events', link: 'eventable', parent: 'visits' },
  { table: 'attendees', link: 'targetable', parent: 'visits' },
  { table: 'direct_order_products', link: 'direct_order', parent: 'direct_orders' },
  { table: 'survey_answers', link: 'survey_response', parent: 'survey_responses' },
  {
    table: 'specification_nen_score_cards',
    link: 'specification_nen2767_score',
    parent: 'specification_nen2767_scores',
  },
];

/** The ids of the parents that a row names by uuid, as far as they are known. */
export function parentIds(data: BackendData, table: string, row: RowValues): RowValues {
  const ids: RowValues = {};
  for (const { link, parent } of LINKS.filter((each) => each.table === table)) {
    const found = data.row(parent, String(row[`${link}_uuid`]));
    if (found) ids[`${link}_id`] = found.id;
  }
  return ids;
}

/**
 * Gives the id of a new row to the children that came before it. Their `updated_at` stays: nobody changed them, and
 * an edit that still waits on a device must not seem older than this.
 */
export function adoptChildren(data: BackendData, parentTable: string, parent: Row): void {
  for (const { table, link } of LINKS.filter((each) => each.parent === parentTable)) {
    for (const child of data.table(table).where(`${link}_uuid`, parent.uuid)) {
      data.table(table).put({ uuid: child.uuid, [`${link}_id`]: parent.id });
    }
  }
}
