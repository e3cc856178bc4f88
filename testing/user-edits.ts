import { KEPT_HERE } from '../dev-server/writes';
import type { BaseLocalModelService } from '../src/database/base-local-model.service';
import { DatabaseService } from '../src/database/database.service';
import { ApprovalStatus } from '../src/database/entities/approvals/approval';
import { VisitStatus } from '../src/database/entities/visits/visit';
import type { SyncableEntity } from '../src/database/entity';
import { tableInfo, type ColumnInfo } from '../src/database/table-info';
import { entityClassOf } from '../src/database/tables';
import { MODEL_SERVICES, ModelServices, type ServiceName } from '../src/services/model-services';
import { modelType } from '../src/services/system/model-type';
import { record } from './records';
import type { RunningApp } from './running-app';

/** What a user wrote into a row. */
export interface Edit {
  table: string;
  uuid: string;
  values: Record<string, unknown>;
  isNew: boolean;
}

/** Where a row belongs and who wrote it. A change of the row leaves that alone. */
const PLACES = /^(id|uuid|month|year|created_by|synced_at|created_at|updated_at|deleted_at)$|_(id|ids|uuid|sid|type)$/;

/** What a new row belongs to: a row of this table that is here already. */
const PARENTS: Record<string, string> = {
  account_id: 'accounts',
  account_opportunity_id: 'opportunities',
  product_cluster_id: 'product_clusters',
  product_id: 'products',
  respondable_id: 'visits',
  specification_id: 'specifications',
  survey_id: 'surveys',
  survey_question_id: 'survey_questions',
  taskable_id: 'accounts',
};
/** Or the new row of this table, which the back end does not know yet. */
const NEW_PARENTS: Record<string, string> = {
  contract_uuid: 'sales_promo_contracts',
  direct_order_uuid: 'direct_orders',
  eventable_uuid: 'visits',
  order_uuid: 'direct_orders',
  specification_building_part_uuid: 'specification_building_part',
  specification_nen2767_score_uuid: 'specification_nen2767_scores',
  specification_surface_uuid: 'specification_surfaces',
  survey_response_uuid: 'survey_responses',
  targetable_uuid: 'visits',
};
const FIXED: Record<string, unknown> = {
  attendable_type: modelType('User'),
  eventable_type: modelType('Visit'),
  respondable_type: modelType('Visit'),
  targetable_type: modelType('Visit'),
  taskable_type: modelType('Account'),
  status_id: VisitStatus.PLANNED,
  // December, as the standard lists name it.
  month: 3500012,
  year: 2024,
  approval_status_id: ApprovalStatus.OPEN,
  type_ids: '["2300001"]',
  // Rows of the catalogue, which are only named.
  base_id: 1,
  building_part_id: 1,
  nen2767_score_item_id: 1,
  painting_system_filter_option_id: 1,
  painting_system_id: 1,
  pre_treatment_id: 1,
  section_id: 1,
};
/** Only open specifications of the second version come to a device. */
const DECIDING: Record<string, number> = { is_open: 1, version: 2 };

/**
 * Changes a row of each table and adds one, with a telling value in every column. Where nothing is here that a new row
 * could belong to, there is none. The mark tells the edits of several rounds apart.
 */
export async function editTables(app: RunningApp, tables: string[], mark = 1): Promise<Edit[]> {
  const edits: Edit[] = [];
  const made = new Map<string, string>();
  const save = async (edit: Edit) => {
    await (await serviceOf(app, edit.table)).upsertLocalP({ uuid: edit.uuid, ...edit.values });
    edits.push(edit);
  };
  for (const table of parentsFirst(tables)) {
    const known = await knownRow(app, table);
    // The back end of the cases takes new ones only.
    if (known && table !== 'cases') await save({ table, uuid: known.uuid, values: samples(table, mark), isNew: false });
    const places = await placesOf(app, table, made);
    if (!places) continue;
    const uuid = crypto.randomUUID();
    made.set(table, uuid);
    await save({ table, uuid, values: record(table, { ...samples(table, mark), ...places }), isNew: true });
  }
  return edits;
}

const columnsOf = (table: string) => tableInfo(entityClassOf(table).table).columns;

function parentsFirst(tables: string[]): string[] {
  const depthOf = (table: string): number => {
    const parents = columnsOf(table).flatMap(({ name }) => NEW_PARENTS[name] ?? []);
    return Math.max(0, ...parents.map((parent) => 1 + depthOf(parent)));
  };
  return [...tables].sort((a, b) => depthOf(a) - depthOf(b));
}

async function serviceOf(app: RunningApp, table: string): Promise<BaseLocalModelService<SyncableEntity>> {
  const [name] = Object.entries(MODEL_SERVICES).find(([, filled]) => filled.table === table)!;
  return (await app.get(ModelServices).find(name as ServiceName)) as never;
}

/** Of these a user writes only his own: of somebody else's plan he decides. */
const ONLY_OWN = ['visit_plans'];

/** A row that the back end has, the user's own if there is one. */
async function knownRow(app: RunningApp, table: string): Promise<{ id: number; uuid: string } | undefined> {
  const sql =
    `SELECT id, uuid FROM ${table} WHERE id IS NOT NULL AND deleted_at IS NULL ` +
    `${ONLY_OWN.includes(table) ? 'AND owner_id = ?1' : ''} ORDER BY owner_id IS ?1 DESC, id LIMIT 1`;
  const [row] = await app.get(DatabaseService).rows({ sql, values: [app.user.id] });
  return row && { id: row[0] as number, uuid: row[1] as string };
}

/** The columns that say where a new row belongs; nothing where one of them cannot be filled. */
async function placesOf(app: RunningApp, table: string, made: Map<string, string>) {
  const { id, uuid } = app.user;
  const places: Record<string, unknown> = { owner_id: id };
  for (const { name } of columnsOf(table)) {
    if (name in FIXED && !isLeftOpen(table, name)) places[name] = FIXED[name];
    if (name === 'attendable_id' || name === 'user_id') places[name] = id;
    if (name === 'reporter_uuid') places[name] = uuid;
    if (name in NEW_PARENTS) places[name] = made.get(NEW_PARENTS[name]);
    if (name in PARENTS) places[name] = (await knownRow(app, PARENTS[name]))?.id;
  }
  return Object.values(places).includes(undefined) ? undefined : places;
}

/** How far the approval of an address is only the back end says. */
const isLeftOpen = (table: string, name: string) => table === 'addresses' && name === 'approval_status_id';

/** What an order costs follows from its lines, and a condition from its cards. */
const WORKED_OUT: Record<string, string[] | undefined> = {
  direct_orders: ['price'],
  specification_nen2767_scores: ['minor', 'serious', 'major'],
};
export const isWorkedOut = (table: string, name: string) => !!WORKED_OUT[table]?.includes(name);

function samples(table: string, mark: number): Record<string, unknown> {
  const own = columnsOf(table).filter(
    ({ name }) => !PLACES.test(name) && !KEPT_HERE[table]?.includes(name) && !isWorkedOut(table, name),
  );
  return Object.fromEntries(own.map((column) => [column.name, sampleOf(column, mark)]));
}

/** A value that shows whether the column arrives whole. */
function sampleOf({ name, kind }: ColumnInfo, mark: number): unknown {
  if (name in DECIDING) return DECIDING[name];
  if (kind === 'json') return '[1,2]';
  if (kind === 'real') return 12.345;
  if (kind !== 'text') return 7;
  if (/date$/.test(name)) return '2024-05-06';
  if (/(_at|datetime|start|end)$/.test(name)) return '2024-05-06 07:08:09';
  return `${name}: "ő" 'n' \\ ${mark}`;
}
