import { inject, Injectable } from '@angular/core';
import { TranslationService } from '../core/translation.service';
import { columnValues } from '../database/connection';
import { DatabaseService } from '../database/database.service';
import { VisitStatus } from '../database/entities/visits/visit';
import { VisitPlanStatus, type VisitPlan } from '../database/entities/visits/visit-plan';
import type { ColumnValue } from '../database/table-info';
import { OWES_APPROVAL_CALL, VISIT_PLAN } from '../services/approvals/approvables';
import { ApprovalCalls } from '../services/approvals/approval-calls.service';
import { ApprovalRequests, PLAN_NOT_ACCEPTED } from '../services/approvals/approval-requests.service';
import { ApprovalService } from '../services/approvals/approval.service';
import { wholeUnsent } from '../services/record-parts';
import { VisitPlanService } from '../services/visits/visit-plan.service';
import { VisitService } from '../services/visits/visit.service';
import { hasUnsentDrafts } from '../services/visits/whole-visits';
import { PartFailures, refusedTables } from '../sync/part-failures';
import { isRefusal } from '../sync/remote-api.service';
import { unsent } from '../sync/row-markers';
import type { PushResult } from '../sync/row-push';
import { SyncSection } from '../sync/sync-section';
import { ApprovalCascade } from './approval-cascade.service';
import type { RecordSender, SendingJob } from './record-sender';
import { VisitCascade } from './visit-cascade.service';

/** The names of the stores that visits lead to; their uuids are bound as a JSON list. */
const STORES_OF_VISITS =
  'SELECT DISTINCT ifnull((SELECT name FROM accounts WHERE id = account_id), ' +
  '(SELECT subject FROM calendar_events WHERE eventable_uuid = visits.uuid)) AS store FROM visits ' +
  "WHERE uuid IN (SELECT value FROM json_each(?)) AND store <> '' ORDER BY store";
/** More would fill a phone's screen. */
const MOST_STORES = 5;

/** Sends a plan with its visits, then what the user wants with its approval. */
@Injectable({ providedIn: 'root' })
export class VisitPlanCascade implements RecordSender {
  private readonly approvals = inject(ApprovalService);
  private readonly calls = inject(ApprovalCalls);
  private readonly database = inject(DatabaseService);
  private readonly approvalCascade = inject(ApprovalCascade);
  private readonly plans = inject(VisitPlanService);
  private readonly requests = inject(ApprovalRequests);
  private readonly translation = inject(TranslationService);
  private readonly visits = inject(VisitService);
  private readonly visitCascade = inject(VisitCascade);

  /** A plan whose approval call is still owed has something to send, too, and so has one whose drafts changed. */
  unsentUuids(): Promise<string[]> {
    const owed = `(${OWES_APPROVAL_CALL} AND t.deleted_at IS NULL)`;
    return this.uuids(`SELECT uuid FROM visit_plans AS t WHERE ${unsent('t')} OR ${owed} OR ${hasUnsentDrafts('t')}`);
  }

  async push(uuid: string, sending: SendingJob): Promise<PushResult> {
    const refused = new Set<string>();
    try {
      return await this.send(uuid, sending, refused);
    } catch (error) {
      if (isRefusal(error) || refusedTables(error).length) await this.endSubmission(uuid, refused, sending);
      throw error;
    }
  }

  /** Notes down the visits that are refused. */
  private async send(uuid: string, sending: SendingJob, refused: Set<string>): Promise<PushResult> {
    const options = { uuid, logSection: SyncSection.SINGLE_ENTITY, showUiFeedback: true };
    if (!(await this.calls.settleAsked(VISIT_PLAN, options))) sending.isSilent = true;
    const plan = (await this.plans.findOneLocalP({ uuid }))!;
    // Before the plan, whose status follows from them.
    const steps = `SELECT uuid FROM approvals AS t WHERE approvable_type = ? AND approvable_id = ? AND ${unsent('t')}`;
    let failures = new PartFailures();
    await failures.attemptEach(await this.uuids(steps, VISIT_PLAN.type, plan.id), (step) =>
      this.approvalCascade.push(step, sending),
    );
    // A manager sends nothing of a plan but his decision, and everything below depends on it: where it did not get
    // through, the job fails here.
    failures.tell();
    await this.sendVisits(failures, uuid, refused);
    if (failures.any && plan.request_approval === 1) {
      // What is over at once must neither hold the submission up nor end it.
      failures = new PartFailures();
      refused.clear();
      await this.sendVisits(failures, uuid, refused);
    }
    if (plan.id && plan.request_approval === 1 && !plan.deleted_at) await this.recount(plan);

    const result = await failures.attempt(() => this.plans.push(uuid));
    if (result === 'removed') return result;
    if (!plan.id) await this.linkVisits(uuid);
    // What is submitted is what the plan has become, also on other devices.
    if (plan.request_approval && result === 'nothing to send') await this.plans.readAgain([uuid]);
    // It is submitted once everything of it is there.
    const isDone = await this.approvals.synchronizeVisitPlanApprovals(options);
    await this.planVisits(failures, uuid);
    failures.tell();
    if (!isDone) sending.isSilent = true;
    return result!;
  }

  /**
   * Makes a plan a draft again of which something was refused. It would never be submitted, and only its user can mend it,
   * but what waits to be submitted is closed to him.
   */
  private async endSubmission(uuid: string, visits: Set<string>, sending: SendingJob): Promise<void> {
    const plan = await this.plans.findOneLocalP({ uuid });
    if (plan?.request_approval !== 1) return;
    const values = [JSON.stringify([...visits])];
    const stores = await columnValues<string>(this.database, { sql: STORES_OF_VISITS, values });
    const shown = stores.slice(0, MOST_STORES).join(', ') + (stores.length > MOST_STORES ? ' …' : '');
    const refused = shown || (await this.translation.translate('models.visit_plans'));
    const parameters = { visitPlan: plan.name, refused };
    const notice = { key: PLAN_NOT_ACCEPTED, parameters, color: 'danger', stays: true };
    // It says it all. The job goes on trying, silently.
    if (await this.requests.takeBack(VISIT_PLAN, uuid, notice)) sending.isSilent = true;
  }

  /** Other devices may have planned in it since its user asked: then it is not what he has submitted. */
  private async recount(plan: VisitPlan): Promise<void> {
    await this.plans.readVisits(plan);
    await this.visits.removeGoneDrafts(plan.uuid);
    // Those to stores are not counted.
    if (plan.number_total_visits !== null) await this.plans.updateVisitPlanWithVisitsInfo(plan);
  }

  /**
   * The visits of a new plan left before it, so only the back end knows by now to which plan they belong. Set here, it
   * would count as a change: each visit would leave once more, over what others made of it meanwhile.
   */
  private async linkVisits(uuid: string): Promise<void> {
    const plan = await this.plans.findOneLocalP({ uuid });
    // If this read fails, the visits get the id of their plan later, as a change of their own.
    if (plan?.id) await this.plans.readVisits(plan).catch(() => undefined);
  }

  /** The drafts of a plan become real visits once the back end says that it is approved. */
  private async planVisits(failures: PartFailures, uuid: string): Promise<void> {
    const plan = await this.plans.findOneLocalP({ uuid });
    if (plan?.approval_status_id !== VisitPlanStatus.APPROVED) return;
    const drafts = { visit_plan_uuid: uuid, status_id: VisitStatus.DRAFT, deleted_at: null };
    const planned = { status_id: VisitStatus.PLANNED, visit_plan_id: plan.id };
    if (!(await this.visits.findOneLocalP(drafts))) return;
    // What was approved may not be what this device holds: visits can have been moved on another one.
    await this.plans.readVisits(plan);
    const visits = await this.visits.findLocalP(drafts);
    await this.visits.upsertLocalP(visits.map((visit) => ({ uuid: visit.uuid, ...planned })));
    await this.sendVisits(failures, uuid);
  }

  private async sendVisits(failures: PartFailures, uuid: string, refused?: Set<string>): Promise<void> {
    const sql = `SELECT uuid FROM visits AS t WHERE visit_plan_uuid = ? AND ${wholeUnsent('visits', 't')}`;
    const visits = await this.uuids(sql, uuid);
    // All at once, since a month has many.
    await this.visits.readBeforeSending(visits);
    const push = (visit: string) =>
      this.visitCascade.push(visit).catch((error: unknown) => {
        if (isRefusal(error)) refused?.add(visit);
        throw error;
      });
    await failures.attemptSideBySide(visits, push);
  }

  private async uuids(sql: string, ...values: ColumnValue[]): Promise<string[]> {
    return columnValues<string>(this.database, { sql, values });
  }
}
