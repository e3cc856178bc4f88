import { inject, Injectable } from '@angular/core';
import { AppStateService } from '../../core/app-state.service';
import { clock } from '../../core/clock';
import { LoggerService } from '../../core/logger.service';
import { UtilityService } from '../../core/utility.service';
import { columnValues, write } from '../../database/connection';
import { DatabaseService } from '../../database/database.service';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import type { SyncableEntity } from '../../database/entity';
import type { LocalTable } from '../../database/local-table';
import { isSameSeen, seenOf } from '../../database/request-notes';
import { entityClassOf } from '../../database/tables';
import { ViewUpdateService } from '../../database/view-update.service';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { LostEdits } from '../../sync/lost-edits.service';
import { withdrawSuccess } from '../../sync/queue/withdraw-success';
import { isRefusal, RemoteApi, type RemoteRow } from '../../sync/remote-api.service';
import { mayBeSent, unsent } from '../../sync/row-markers';
import { storeRows } from '../../sync/store-rows';
import { DirectOrderProductService } from '../orders/direct-order-product.service';
import { DirectOrderService } from '../orders/direct-order.service';
import { isRelated, newParts, partsQuery, partsUnsent, tablesOfParts } from '../record-parts';
import { SpecificationBuildingPartService } from '../specifications/specification-building-part.service';
import { SpecificationSurfaceService } from '../specifications/specification-surface.service';
import { SpecificationService } from '../specifications/specification.service';
import { VisitPlanService } from '../visits/visit-plan.service';
import { VisitService } from '../visits/visit.service';
import { hasUnsentDrafts } from '../visits/whole-visits';
import {
  closingStatuses,
  DIRECT_ORDER,
  isOpenHere,
  SPECIFICATION,
  statusKnown,
  VISIT_PLAN,
  type Approvable,
} from './approvables';
import { ApprovalCalls } from './approval-calls.service';

/** What is needed to tell whether changes of a kind of record come too late. All texts are fixed SQL about record `t`. */
interface Watched {
  kind: Approvable;
  /** The condition that rows that belong to it are unsent, of those that can be changed only while it is open. */
  hasChangedParts: string;
  /** What a user sees in it, as one value. Its uuid is bound as a JSON list. */
  content: string;
}

const WATCHED: Watched[] = [
  {
    kind: VISIT_PLAN,
    hasChangedParts: hasUnsentDrafts('t'),
    content: seenOf('visit_plans', '?1->>0'),
  },
  {
    kind: DIRECT_ORDER,
    hasChangedParts: partsUnsent('direct_orders', 't'),
    content: seenOf('direct_orders', '?1->>0'),
  },
  {
    kind: SPECIFICATION,
    hasChangedParts: partsUnsent('specifications', 't'),
    content: `(SELECT json_group_array(uuid ORDER BY uuid) FROM (${partsQuery('specifications')}))`,
  },
];

/** Columns that follow from others, or that no user writes. */
const FOLLOWS =
  /^(price$|number_|total_days_|approval_status_id$|re(quest|call)_|(synced|created|updated|deleted)_at$)/;

/** Milliseconds for which a specification that was open there is not asked for again: its parts leave one by one. */
const STAYS_KNOWN = 5000;

interface Changed {
  record: SyncableEntity & {
    name?: string | null;
    approval_status_id: ApprovalStatus | null;
    request_approval: number | null;
  };
  hasChangedParts: boolean;
  /** The status that the user knew of when he began to change it. */
  statusKnown: unknown;
}

/**
 * Keeps what was changed in an old copy of a record out of what was submitted, approved or deleted on another device. Asked
 * before anything is sent.
 */
@Injectable({ providedIn: 'root' })
export class LateChanges {
  private readonly api = inject(RemoteApi);
  private readonly appState = inject(AppStateService);
  private readonly calls = inject(ApprovalCalls);
  private readonly database = inject(DatabaseService);
  private readonly logger = inject(LoggerService);
  private readonly lostEdits = inject(LostEdits);
  private readonly users = inject(AuthenticatedUserService);
  private readonly utility = inject(UtilityService);
  private readonly views = inject(ViewUpdateService);
  private readonly orders = inject(DirectOrderService);
  private readonly plans = inject(VisitPlanService);
  private readonly specifications = inject(SpecificationService);
  /** `removed` are the parts that a user removes together with all that belongs to them. */
  private readonly services = {
    [VISIT_PLAN.table]: { records: this.plans, parts: this.plans, removed: [inject(VisitService)] },
    [DIRECT_ORDER.table]: { records: this.orders, parts: inject(DirectOrderProductService), removed: [] },
    [SPECIFICATION.table]: {
      records: this.specifications,
      parts: this.specifications,
      removed: [inject(SpecificationBuildingPartService), inject(SpecificationSurfaceService)],
    },
  };
  /** When a specification was last seen open there, by uuid. */
  private readonly seenOpen = new Map<string, number>();

  /**
   * Gives up what came too late, before the rows of a table or the named one are sent: the record is then here as it is
   * there. Resolves to whether its user has lost something, of which he was told.
   */
  async giveUp(table: string, uuid?: string): Promise<boolean> {
    const user = await this.users.getAuthenticatedUserP();
    if (!user) return false;
    let isLost = false;
    for (const watched of WATCHED) {
      const closing = closingStatuses(watched.kind, user, this.appState.state.appInfo?.name);
      const whole = watched.kind.table;
      const isRecord = whole === table;
      if (!isRecord && !tablesOfParts(whole).includes(table)) continue;
      const which = (of: string) => (uuid ? isRelated(of, 't', table, 'sent.uuid') : 'true');
      for (const changed of await this.changed(watched, which(whole), uuid)) {
        if (watched.kind === SPECIFICATION && !isRecord && this.isKnownOpen(changed.record)) continue;
        if (!(await this.check(watched, changed, closing))) continue;
        isLost = true;
        await write(this.database, [withdrawSuccess(changed.record.uuid)]);
      }
      for (const parts of this.services[whole].removed) {
        const table = parts.getTableName();
        await parts.giveUpDeleted(`${which(table)} AND ${newParts(table, 't')}`, uuid);
      }
    }
    return isLost;
  }

  /**
   * The records that may be there and have changes, which could come too late. A request for approval is such a change
   * as well, since it is meant for all that its user sees. Plans of others are left out: nothing that a manager holds
   * of them is ever sent.
   */
  private async changed({ kind, hasChangedParts }: Watched, which: string, uuid?: string): Promise<Changed[]> {
    const own = kind === VISIT_PLAN ? 'ifnull(t.owner_id, sent.by) = sent.by' : 'true';
    const rows = await this.database.rows({
      sql:
        `SELECT t.uuid, ${hasChangedParts}, ${statusKnown(kind, 't')} FROM ${kind.table} AS t, (SELECT ? AS uuid, ? AS by) AS sent ` +
        `WHERE (t.id IS NOT NULL OR ${mayBeSent('t')}) AND ${isOpenHere('t')} AND (${unsent('t')} OR t.request_approval = 1 OR ${hasChangedParts}) AND ${own} AND ${which}`,
      values: [uuid ?? null, (await this.users.getAuthenticatedUserP())?.id ?? null],
    });
    const records = await this.table(kind).findByKeys(rows.map(([key]) => key));
    const known = new Map(rows.map(([key, ...values]) => [key, values]));
    return records.map((record) => {
      const [parts, status] = known.get(record.uuid)!;
      return { record, hasChangedParts: parts === 1, statusKnown: status };
    });
  }

  private async check(
    { kind, content }: Watched,
    { record, hasChangedParts, statusKnown }: Changed,
    closing: ApprovalStatus[],
  ): Promise<boolean> {
    let there: RemoteRow | null;
    try {
      there = await this.api.findIfThere(this.api.url(kind.path), record.uuid);
    } catch (error) {
      // Who may not read it cannot change it either, and hears so when he tries.
      if (isRefusal(error)) return false;
      throw error;
    }
    if (!there) return !!record.id && this.remove(kind, record);
    const status = there['approval_status_id'] as ApprovalStatus;
    if (status === statusKnown || !closing.includes(status)) {
      this.seenOpen.set(record.uuid, clock.now());
      return false;
    }
    const isChanged = hasChangedParts || !!record.deleted_at || (await this.isEdited(kind, record));
    // The user is told first. Where the rest fails it is done again, but his changes may be gone by then, and he would
    // not hear of them.
    if (isChanged) await this.tellSubmitted(kind, record);
    const values = [JSON.stringify([record.uuid])];
    // What he submitted may have become another one by a read since.
    const noted = '(SELECT seen FROM request_notes WHERE uuid = ?1->>0)';
    const read = async (sql: string) => (await columnValues<string | null>(this.database, { sql, values }))[0];
    const seen = await read(`SELECT ifnull(${noted}, ${content})`);
    await this.takeOver(kind, there);
    if (isChanged) return true;
    // The user has changed nothing, but may have submitted a record that looks different there, since another device
    // has changed it.
    const isOther = !isSameSeen(seen, await read(`SELECT ${content}`));
    if (isOther) await this.tellSubmitted(kind, record);
    return isOther;
  }

  /** Whether its user has written into the record itself. */
  private async isEdited({ table }: Approvable, record: SyncableEntity): Promise<boolean> {
    const sql = 'SELECT base FROM row_notes WHERE table_name = ? AND uuid = ?';
    const [base] = await columnValues<string>(this.database, { sql, values: [table, record.uuid] });
    return Object.entries(JSON.parse(base ?? '{}') as object).some(
      ([name, value]) => !FOLLOWS.test(name) && Reflect.get(record, name) !== value,
    );
  }

  /** Its parts come first: should this be cut short, the record still counts as changed, and all is done again. */
  private async takeOver(kind: Approvable, there: RemoteRow): Promise<void> {
    const uuid = there['uuid'] as string;
    void this.logger.info('Changes came too late', { section: 'late-changes', table: kind.table, uuid });
    await this.services[kind.table].parts.takeOverParts(there);
    const withdrawal = { sql: `UPDATE ${kind.table} SET request_approval = 0 WHERE uuid = ?`, values: [uuid] };
    await storeRows(this.database, { table: kind.table }, [there], { before: [withdrawal], replaced: [uuid] });
    this.views.wrote({ [kind.table]: [uuid] });
    this.utility.endNotices([uuid]);
    await this.calls.readHistory(kind, there);
    // The device had not heard of it.
    if (there['approval_status_id'] === ApprovalStatus.REJECTED) await this.calls.tellRejection(kind, uuid);
  }

  private async remove(kind: Approvable, record: Changed['record']): Promise<boolean> {
    if (!record.deleted_at) {
      const name = record.name ?? `${record.id} ${await this.accountOf(record)}`;
      await this.lostEdits.tell(kind.table, name);
    }
    await this.services[kind.table].records.deleteLocalP(record as never);
    return !record.deleted_at;
  }

  private async tellSubmitted({ table }: Approvable, record: Changed['record']): Promise<void> {
    const { id, name } = record;
    const parameters = { id, name, accountName: await this.accountOf(record) };
    this.utility.presentI18nToast({ key: `lateChanges.submitted.${table}`, color: 'warning', stays: true, parameters });
  }

  /** The name of the account of an order. */
  private async accountOf(record: Changed['record']): Promise<string> {
    const values = [(Reflect.get(record, 'account_id') ?? null) as number | null];
    const [name] = await columnValues<string>(this.database, { sql: 'SELECT name FROM accounts WHERE id = ?', values });
    return name ?? '';
  }

  private isKnownOpen({ uuid }: SyncableEntity): boolean {
    const age = clock.now() - (this.seenOpen.get(uuid) ?? -Infinity);
    return age >= 0 && age < STAYS_KNOWN;
  }

  private table({ table }: Approvable): LocalTable<Changed['record']> {
    return this.database.getRepository(entityClassOf(table)) as unknown as LocalTable<Changed['record']>;
  }
}
