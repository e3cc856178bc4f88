import { decide, pendingStep } from '../../dev-server/approval-states';
import type { RowValues } from '../../dev-server/table';
import { ApprovalStepStatus } from '../../src/database/entities/approvals/approval';
import { VisitStatus } from '../../src/database/entities/visits/visit';
import { VisitPlanStatus } from '../../src/database/entities/visits/visit-plan';
import { VisitCascade } from '../../src/jobs/visit-cascade.service';
import { VisitPlanCascade } from '../../src/jobs/visit-plan-cascade.service';
import { RECALL_APPROVAL, REQUEST_APPROVAL } from '../../src/services/approvals/approvables';
import { VisitPlanService } from '../../src/services/visits/visit-plan.service';
import { VisitRepairs } from '../../src/services/visits/visit-repairs.service';
import { VisitService } from '../../src/services/visits/visit.service';
import { AuthenticatedUserService } from '../../src/session/authenticated-user.service';
import { record } from '../records';
import type { Breach } from './history';
import { differences, TwoDevices, type Event } from './two-devices';

const PLAN = 'plan';
const { DRAFT, IN_APPROVAL, APPROVED, REJECTED } = VisitPlanStatus;

const shown = (rows: readonly RowValues[]) => rows.map((row) => `${row['location']}: ${row['status_id']}`).sort();
const storesOf = (rows: readonly RowValues[]) => rows.map((row) => String(row['account_id'])).sort().join(); // prettier-ignore

/**
 * A month is planned on two devices and submitted, while a manager decides. As long as the plan is submitted its visits
 * must stay what they are, and once it is approved all of them are real.
 */
export class SubmittedPlan extends TwoDevices {
  private marks = 0;
  private user = 0;
  /** The visits there when the plan was submitted; nothing while it is not. */
  private submitted?: string;
  /** For each device the stores when its user submitted the plan. */
  private readonly seen: string[] = [];
  /** What the submitted visits became afterwards, and what was submitted that its user had not seen. */
  private readonly lateChanges = new Set<string>();

  protected async begin(): Promise<void> {
    const { fetch } = this.backend;
    this.backend.fetch = (request) => fetch(request).finally(() => this.compareSubmitted());
    this.user = (await this.app.get(AuthenticatedUserService).getAuthenticatedUserP())!.id!;
    const period = { start_date: '2024-05-01', end_date: '2024-05-31', month: 5, year: 2024 };
    await this.plans.upsertLocalP(record('visit_plans', { uuid: PLAN, owner_id: this.user, approval_status_id: DRAFT, ...period })); // prettier-ignore
    await this.add();
    await this.add();
    await this.send();
    this.place = 1;
    await this.synchronise();
  }

  protected events(): Event[] {
    const { add, change, remove, request, recall, approve, reject, send, sendVisit, synchronise, repair } = this;
    return [add, add, change, remove, request, recall, approve, reject, send, send, sendVisit, synchronise, repair];
  }

  protected async settle(): Promise<void> {
    for (let round = 0; round < 8; round++) {
      await this.takeNext();
      await this.send();
      await this.synchronise();
      await this.visits.removeRemoteDeletedLocalData();
      if (round === 2) await this.request();
    }
  }

  protected async breaches(): Promise<Breach[]> {
    const visits = this.backend.data.rows('visits');
    const isApproved = this.statusThere === APPROVED;
    const status = isApproved ? VisitStatus.PLANNED : VisitStatus.DRAFT;
    const found = [
      ...this.lateChanges,
      ...differences({
        'the plan is submitted': [isApproved || this.statusThere === IN_APPROVAL, true],
        'visits of another status': [shown(visits.filter((visit) => visit['status_id'] !== status)), []],
      }),
    ];
    for (this.place = 0; this.place < this.apps.length; this.place++) {
      const plan = await this.plans.findOneLocalP({ uuid: PLAN });
      const senders = [this.app.get(VisitPlanCascade), this.app.get(VisitCascade)];
      const compared = differences({
        'its status': [plan?.approval_status_id, this.statusThere],
        'its visits': [shown((await this.visits.findLocalP()) as unknown as RowValues[]), shown(visits)],
        'what waits to be sent': [(await Promise.all(senders.map((sender) => sender.unsentUuids()))).flat(), []],
      });
      found.push(...compared.map((each) => `device ${this.place}, ${each}`));
    }
    return found;
  }

  private get statusThere(): VisitPlanStatus {
    return this.backend.data.row('visit_plans', PLAN)?.['approval_status_id'] as VisitPlanStatus;
  }

  private compareSubmitted(): void {
    const visits = this.backend.data.rows('visits').map((visit) => visit['location']).sort().join(); // prettier-ignore
    if (![IN_APPROVAL, APPROVED].includes(this.statusThere)) this.submitted = undefined;
    else if (this.submitted === undefined) {
      this.submitted = visits;
      const stores = storesOf(this.backend.data.rows('visits'));
      if (stores !== this.seen[this.place]) this.lateChanges.add(`${this.seen[this.place]} was submitted as ${stores}`);
    } else if (this.submitted !== visits)
      this.lateChanges.add(`the submitted visits ${this.submitted} became ${visits}`);
  }

  private get plans(): VisitPlanService {
    return this.app.get(VisitPlanService);
  }

  private get visits(): VisitService {
    return this.app.get(VisitService);
  }

  private async isOpen(): Promise<boolean> {
    const plan = await this.plans.findOneLocalP({ uuid: PLAN });
    return plan?.approval_status_id === DRAFT && !plan.request_approval;
  }

  private async add(): Promise<void> {
    if (!(await this.isOpen())) return;
    const account_id = ++this.marks;
    const location = String(account_id);
    const visit = { owner_id: this.user, account_id, location, visit_plan_uuid: PLAN, status_id: VisitStatus.DRAFT };
    const times = { start: '2024-05-06 12:00:00', end: '2024-05-06 13:00:00' };
    await this.visits.saveWholeVisits([{ visit, calendarEvent: { owner_id: this.user, ...times } }]);
  }

  private async change(): Promise<void> {
    const visit = await this.anyVisit();
    if (!visit) return;
    const location = String(++this.marks);
    await this.visits.upsertLocalP({ uuid: visit.uuid, location });
  }

  private async remove(): Promise<void> {
    const visit = await this.anyVisit();
    if (!visit) return;
    await this.visits.deleteP(visit);
  }

  private async anyVisit() {
    if (!(await this.isOpen())) return undefined;
    const visits = await this.visits.findLocalP();
    return visits.sort((a, b) => Number(a.location) - Number(b.location))[this.whole(visits.length)];
  }

  private async request(): Promise<void> {
    const plan = await this.plans.findOneLocalP({ uuid: PLAN });
    if (![DRAFT, REJECTED].includes(plan!.approval_status_id!) || plan!.request_approval) return;
    this.seen[this.place] = storesOf((await this.visits.findLocalP()) as unknown as RowValues[]);
    await this.plans.upsertLocalP({ uuid: PLAN, ...REQUEST_APPROVAL });
  }

  private async recall(): Promise<void> {
    const plan = await this.plans.findOneLocalP({ uuid: PLAN });
    if (plan!.approval_status_id !== IN_APPROVAL) return;
    await this.plans.upsertLocalP({ uuid: PLAN, ...RECALL_APPROVAL });
  }

  private async approve(): Promise<void> {
    if (this.whole(3) === 0) this.decide(ApprovalStepStatus.APPROVED);
  }

  private async reject(): Promise<void> {
    this.decide(ApprovalStepStatus.REJECTED);
  }

  private decide(status_id: ApprovalStepStatus): void {
    const plan = this.backend.data.row('visit_plans', PLAN);
    const step = plan && pendingStep(this.backend.data, 'visit_plans', plan);
    if (step) decide(this.backend.data, step, { status_id });
  }

  private send(): Promise<void> {
    return this.runJob('visit_plans', PLAN);
  }

  private async sendVisit(): Promise<void> {
    const [visit] = await this.app.get(VisitCascade).unsentUuids();
    if (visit) await this.runJob('visits', visit);
  }

  /** Runs by itself all the time. */
  private async repair(): Promise<void> {
    for (const { uuid } of await this.app.get(VisitRepairs).updateIncorrectDraftVisitsStatus())
      await this.runJob('visits', uuid);
  }

  /** One edition sends with it, the other only reads. */
  private synchronise(): Promise<void> {
    return this.runSteps(
      this.whole(2)
        ? ['VisitPlanService one-way', 'MyVisitsService one-way', 'ApprovalService one-way']
        : ['VisitPlanService two-way', 'StoreVisitService two-way', 'ApprovalService synchronizeVisitPlanApprovals()', 'ApprovalService two-way'], // prettier-ignore
    );
  }
}
