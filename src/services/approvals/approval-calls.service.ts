import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { LoggerService } from '../../core/logger.service';
import { UtilityService } from '../../core/utility.service';
import { write } from '../../database/connection';
import { DatabaseService } from '../../database/database.service';
import { Approval, ApprovalStatus, ApprovalStepStatus } from '../../database/entities/approvals/approval';
import type { SyncableEntity } from '../../database/entity';
import type { LocalTable } from '../../database/local-table';
import { entityClassOf } from '../../database/tables';
import { ViewUpdateService } from '../../database/view-update.service';
import type { HttpFailure } from '../../platform/native-http';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';
import { Permission } from '../../session/permission';
import { settleCall } from '../../sync/owed-calls';
import { endsSending } from '../../sync/part-failures';
import { isRefusal, RemoteApi, type RemoteRow } from '../../sync/remote-api.service';
import { and, rule } from '../../sync/remote-query';
import { unsent } from '../../sync/row-markers';
import { storeRows } from '../../sync/store-rows';
import { partsUnsent } from '../record-parts';
import {
  ASKED,
  DIRECT_ORDER,
  REACHED,
  SPECIFICATION,
  VISIT_PLAN,
  type ApprovalCall,
  type Approvable,
} from './approvables';
import { ApprovalRequests } from './approval-requests.service';

export interface ApprovalOptions {
  /** Only this record; without it all that owe a call. */
  uuid?: string;
  logSection?: string;
  /** Why an approval is recalled. */
  comment?: string;
  showUiFeedback?: boolean;
  /** The app asks again by itself: its user has not just submitted the record. */
  isRepeated?: boolean;
}

/** A record of any kind that goes through approval. */
type ApprovableRecord = SyncableEntity & {
  name?: string | null;
  approval_status_id: ApprovalStatus | null;
  request_approval: number | null;
  recall_approval: number | null;
};

const FAILED = {
  [VISIT_PLAN.table]: {
    request_approval: { key: 'visitPlanDetail.message.approvalDataNotUpdated', color: 'warning' },
    recall_approval: { key: 'visitPlanDetail.message.approvalNotRecalled', color: 'warning' },
  },
  [SPECIFICATION.table]: {
    request_approval: { key: 'synchronization.message.error.syncError', color: 'danger' },
    recall_approval: { key: 'specifications.message.info.specificationRecallFailed', color: 'critical' },
  },
};

const REJECTED = {
  [VISIT_PLAN.table]: 'visitPlanListTeam.message.info.rejected',
  [SPECIFICATION.table]: 'specifications.message.info.specificationRejected',
  [DIRECT_ORDER.table]: 'directOrders.messages.orderRejected',
};

/** How much of a reason a notice shows: it must not cover the screen. */
const LONGEST_REASON = 200;

/** Asks the back end for approvals, or takes the question back, as the records here say. It alone decides. */
@Injectable({ providedIn: 'root' })
export class ApprovalCalls {
  private readonly api = inject(RemoteApi);
  private readonly database = inject(DatabaseService);
  private readonly logger = inject(LoggerService);
  private readonly requests = inject(ApprovalRequests);
  private readonly users = inject(AuthenticatedUserService);
  private readonly utility = inject(UtilityService);
  private readonly views = inject(ViewUpdateService);
  /** Rejections, and orders whose submission was refused, that the user has been told of. */
  private readonly told = new Set<string>();

  /** Makes the calls that records of a kind owe. Resolves to whether all came out as the user wished. */
  async make(kind: Approvable, options: ApprovalOptions): Promise<boolean> {
    let isDone = await this.settleAsked(kind, options);
    // An order cannot be recalled.
    const owed =
      kind === DIRECT_ORDER
        ? 'request_approval = 1 AND recall_approval IS NOT 1'
        : '1 IN (request_approval, recall_approval)';
    const records = await this.table(kind).find({
      sql: `deleted_at IS NULL AND ${owed} AND uuid = ifnull(?, uuid)`,
      values: [options.uuid ?? null],
    });
    const section = options.logSection ?? 'full-sync';
    void this.logger.debug(`${kind.name}s to be approved`, { section, number: records.length });
    for (const record of records)
      isDone = (await this.call(kind, record, { ...options, logSection: section })) && isDone;
    return isDone;
  }

  /**
   * Learns what became of requests whose answers were lost. Has to be known before the record is sent again, since that
   * may open a rejected one anew. Resolves to whether none was rejected.
   */
  async settleAsked(kind: Approvable, options: ApprovalOptions): Promise<boolean> {
    const asked = await this.table(kind).find({
      sql: `deleted_at IS NULL AND request_approval = ${ASKED} AND uuid = ifnull(?, uuid)`,
      values: [options.uuid ?? null],
    });
    let isRejected = false;
    for (const record of asked) {
      const there = await this.api.findIfThere(this.api.url(kind.path), record.uuid);
      const status = there?.['approval_status_id'] as ApprovalStatus | undefined;
      if (!status || status === ApprovalStatus.OPEN) {
        await this.note(kind, record, 1);
        continue;
      }
      await this.adoptState(kind, record, there!);
      if (status === ApprovalStatus.REJECTED) await this.tellRejection(kind, record.uuid);
      else if (kind === DIRECT_ORDER && options.showUiFeedback) await this.tellSubmission(status);
      isRejected ||= status === ApprovalStatus.REJECTED;
    }
    return !isRejected;
  }

  /**
   * Takes over what the back end says of a record whose state here was out of date, whatever the dates. Edits of
   * anything else stay. Resolves to the status, or to nothing where the record is gone there. `found` is the back end's
   * record where it was just read.
   */
  async adoptState(
    kind: Approvable,
    { uuid, updated_at }: SyncableEntity,
    found?: RemoteRow,
  ): Promise<ApprovalStatus | null | undefined> {
    const there = found ?? (await this.api.findIfThere(this.api.url(kind.path), uuid));
    const status = (there?.['approval_status_id'] ?? null) as ApprovalStatus | null;
    // What the user has asked for since then stays.
    const flags = ['request_approval', 'recall_approval'].map((name) => `${name} = iif(updated_at IS ?2, 0, ${name})`);
    const sql = `UPDATE ${kind.table} SET approval_status_id = ifnull(?1, approval_status_id), ${flags} WHERE uuid = ?3`;
    await write(this.database, [{ sql, values: [status, updated_at, uuid] }]);
    this.utility.endNotices([uuid]);
    if (there) {
      await storeRows(this.database, { table: kind.table }, [there]);
      await this.adoptSteps(kind, there['id'] as number);
    }
    this.views.wrote({ [kind.table]: [uuid] });
    return there ? status : undefined;
  }

  /** Takes over the approval steps of a record. Those that are only here stay. */
  async adoptSteps({ type }: Approvable, id: number): Promise<void> {
    const now = DateTimeHelper.utcSqlDateTimeString();
    const query = and(rule('approvable_type', 'equal', type, 'string'), rule('approvable_id', 'equal', id));
    const steps = (await this.api.rows(this.api.url('approvals'), { query })).map((step) => ({
      ...step,
      synced_at: DateTimeHelper.latest(now, step['updated_at'] as string),
      noRefreshUpdateAt: true,
    }));
    await this.database.getRepository(Approval).save(steps);
    this.views.wrote({ approvals: [] });
  }

  /** Tells the user that a record was rejected, and why: once, whoever finds it out. Its steps are here. */
  async tellRejection({ table, type }: Approvable, uuid: string): Promise<void> {
    const account = table === DIRECT_ORDER.table ? '(SELECT name FROM accounts WHERE id = account_id)' : 'NULL';
    const latest = (column: string) =>
      `(SELECT ${column} FROM approvals WHERE approvable_type = ?1 AND approvable_id = t.id AND status_id = ?2 ` +
      'ORDER BY updated_at DESC, id DESC LIMIT 1)';
    const [[id, accountName, comment, step]] = await this.database.rows({
      sql: `SELECT id, ${account}, ifnull(${latest('comment')}, ''), ${latest('uuid')} FROM ${table} AS t WHERE uuid = ?3`,
      values: [type, ApprovalStepStatus.REJECTED, uuid],
    });
    const rejection = `${uuid} ${step}`;
    if (this.told.has(rejection)) return;
    this.told.add(rejection);
    // All of it stands on the record's page.
    const text = String(comment);
    const approvalRejection = text.length > LONGEST_REASON ? `${text.slice(0, LONGEST_REASON)}…` : text;
    const parameters = { id, accountName, approvalRejection };
    this.utility.presentI18nToast({ key: REJECTED[table], color: 'warning', parameters, stays: true });
  }

  private async call(kind: Approvable, record: ApprovableRecord, options: ApprovalOptions): Promise<boolean> {
    const { uuid } = record;
    const call: ApprovalCall = record.recall_approval ? 'recall_approval' : 'request_approval';
    if (await this.hasToWait(kind, uuid, call)) {
      void this.logger.debug('Approval waits until the record is sent', { section: options.logSection, uuid });
      return false;
    }
    if (call === 'request_approval' && (await this.requests.endUntrue(kind, uuid))) return false;
    // Of a record that was rejected before, nobody could tell after a lost answer whether it was rejected again or the
    // request never arrived. So it is not marked as asked.
    const isFirst = call === 'request_approval' && record.approval_status_id !== ApprovalStatus.REJECTED;
    if (isFirst && !(await this.note(kind, record, ASKED))) return false;
    const what = call.replace('_', '-');
    let answer: RemoteRow;
    try {
      answer = await this.api.ask(this.api.url(kind.path), uuid, what, this.body(kind, call, record, options.comment));
    } catch (error) {
      if ((error as HttpFailure).status !== 422) {
        // As soon as it is known that it did not arrive, its user can go on with the record.
        if (isFirst && isRefusal(error)) await this.note(kind, record, 1);
        else if (isFirst && !endsSending(error)) await this.settleAsked(kind, { ...options, uuid });
        throw error;
      }
      const details = { error: JSON.stringify(error), model_name: 'Approval', section: `${call} of ${kind.table}` };
      void this.logger.warn('Approval error intercepted', details);
      return this.afterRefusal(kind, call, record, options);
    }
    const details = { section: options.logSection, model_name: kind.name, url: kind.path, method: 'PUT', uuid };
    const event = call === 'recall_approval' ? 'recall approval' : 'approval';
    void this.logger.debug(`${kind.name} ${event} requested, updating locally`, details);
    return this.takeAnswer(kind, call, record, answer, options);
  }

  /**
   * Notes on a record how its request for approval stands, unless its user has changed the record or taken the request
   * back meanwhile. Resolves to whether it did.
   */
  private async note({ table }: Approvable, { uuid, updated_at }: SyncableEntity, request: number): Promise<boolean> {
    const sql = `UPDATE ${table} SET request_approval = ? WHERE uuid = ? AND updated_at IS ? AND request_approval > 0`;
    const { changes } = await write(this.database, [{ sql, values: [request, uuid, updated_at] }]);
    return changes > 0;
  }

  /** What belongs together is submitted whole. A recall needs only the record itself. */
  private async hasToWait(kind: Approvable, uuid: string, call: ApprovalCall): Promise<boolean> {
    const parts = call === 'request_approval' ? partsUnsent(kind.table, 't') : 'false';
    const sql = `SELECT ${unsent('t')} OR ${parts} FROM ${kind.table} AS t WHERE uuid = ?`;
    const [row] = await this.database.rows({ sql, values: [uuid] });
    return row?.[0] !== 0;
  }

  private body(kind: Approvable, call: ApprovalCall, record: ApprovableRecord, comment?: string): object {
    if (call === 'recall_approval') {
      return kind === VISIT_PLAN ? { comment: 'Recall with no comment' } : comment ? { comment } : {};
    }
    const columns = kind === SPECIFICATION ? [] : this.table(kind).info.columns;
    return Object.fromEntries(columns.map(({ name }) => [name, Reflect.get(record, name)]));
  }

  private async takeAnswer(
    kind: Approvable,
    call: ApprovalCall,
    record: ApprovableRecord,
    answer: RemoteRow,
    { showUiFeedback = false }: ApprovalOptions,
  ): Promise<boolean> {
    await settleCall(this.database, this.table(kind).info, record, call, answer);
    this.utility.endNotices([record.uuid]);
    this.views.wrote({ [kind.table]: [record.uuid] });
    const status = answer['approval_status_id'] as ApprovalStatus;
    if (kind === DIRECT_ORDER && showUiFeedback) await this.tellSubmission(status);
    // Of a plan it is shown who decides, also while his decision has not arrived yet.
    if (kind !== SPECIFICATION && call === 'request_approval') await this.readHistory(kind, answer);
    if (call === 'request_approval' || !answer['uuid'] || REACHED[call].includes(status)) return true;
    // The approver was faster.
    await this.adoptSteps(kind, answer['id'] as number);
    if (showUiFeedback) this.tellFailure(kind, call, record);
    return false;
  }

  /** The record is submitted already: without its steps the user only sees less until the next synchronisation. */
  async readHistory(kind: Approvable, { id }: RemoteRow): Promise<void> {
    await this.adoptSteps(kind, id as number).catch((error: unknown) => {
      void this.logger.warn('The steps of an approval could not be read.', { section: kind.table, id, error });
    });
  }

  /** The call may have arrived before, and only its answer was lost. Else the state here was out of date. */
  private async afterRefusal(
    kind: Approvable,
    call: ApprovalCall,
    record: ApprovableRecord,
    options: ApprovalOptions,
  ): Promise<boolean> {
    const isReached = (status: unknown) => REACHED[call].includes(status as ApprovalStatus);
    if (kind === DIRECT_ORDER) {
      const there = await this.api.findIfThere(this.api.url(kind.path), record.uuid);
      if (there && isReached(there['approval_status_id'])) return this.takeAnswer(kind, call, record, there, options);
      await this.note(kind, record, 1);
      const isNews = !options.isRepeated || !this.told.has(record.uuid);
      this.told.add(record.uuid);
      const key = 'orderDetail.message.info.noOrderHandler';
      if (isNews) await this.requests.tellNotSubmitted(kind, record.uuid, key, { id: record.id });
      return false;
    }
    if (isReached(await this.adoptState(kind, record))) return true;
    this.tellFailure(kind, call, record);
    return false;
  }

  private tellFailure({ table }: Approvable, call: ApprovalCall, { name }: ApprovableRecord): void {
    this.utility.presentI18nToast({ ...FAILED[table][call], parameters: { visitPlan: name } });
  }

  private async tellSubmission(status: ApprovalStatus): Promise<void> {
    const user = await this.users.getAuthenticatedUserP();
    const byEmail = user?.hasPermissions([Permission.ORDER_INTEGRATION_EMAIL_DIRECT_ORDERS]);
    const texts: { [Status in ApprovalStatus]?: string } = {
      [ApprovalStatus.IN_APPROVAL]: 'orderSubmittedForApproval',
      [ApprovalStatus.APPROVED]: byEmail ? 'orderSubmittedEmail' : 'orderSubmitted',
    };
    if (texts[status]) this.utility.presentI18nToast({ key: `orderDetail.message.info.${texts[status]}` });
  }

  private table({ table }: Approvable): LocalTable<ApprovableRecord> {
    return this.database.getRepository(entityClassOf(table)) as unknown as LocalTable<ApprovableRecord>;
  }
}
