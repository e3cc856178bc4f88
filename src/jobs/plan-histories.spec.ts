import type { Injector } from '@angular/core';
import { expect, it, vi } from 'vitest';
import { decide, pendingStep } from '../../dev-server/approval-states';
import { createBackend, type Backend } from '../../dev-server/backend';
import type { RowValues } from '../../dev-server/table';
import { Device } from '../../testing/device';
import { record } from '../../testing/records';
import { FAULTS, randomNumbers } from '../../testing/sync-histories/actions';
import { clock } from '../core/clock';
import { ApprovalStepStatus } from '../database/entities/approvals/approval';
import { QueueJob } from '../database/entities/system/queue-job';
import { VisitStatus } from '../database/entities/visits/visit';
import { VisitPlanStatus } from '../database/entities/visits/visit-plan';
import { RECALL_APPROVAL, REQUEST_APPROVAL } from '../services/approvals/approvables';
import { VisitPlanService } from '../services/visits/visit-plan.service';
import { VisitService } from '../services/visits/visit.service';
import { AuthenticatedUserService } from '../session/authenticated-user.service';
import { SingleEntitySyncService } from './single-entity-sync.service';
import type { Step } from './step-lists/step';
import { StepRunner } from './step-runner';
import { VisitCascade } from './visit-cascade.service';
import { VisitPlanCascade } from './visit-plan-cascade.service';

const PLAN = 'plan';
const { DRAFT, IN_APPROVAL, APPROVED, REJECTED } = VisitPlanStatus;

/** Somebody plans a month on two devices and submits it, under faults and restarts, while his manager decides. */
class PlanHistory {
  private now = Date.UTC(2024, 4, 1, 10);
  private readonly random: () => number;
  private readonly backend: Backend = createBackend({ empty: true, now: () => this.now });
  private readonly devices = [new Device(this.backend), new Device(this.backend)];
  private readonly apps: Injector[] = [];
  /** The device in the user's hand. */
  private place = 0;
  private marks = 0;
  private user = 0;
  /** The visits there when the plan was submitted; nothing while it is not. */
  private submitted?: string;
  /** What the submitted visits became afterwards. */
  readonly lateChanges: string[] = [];

  constructor(seed: number) {
    this.random = randomNumbers(seed);
    const { fetch } = this.backend;
    this.backend.fetch = (request) => fetch(request).finally(() => this.compareSubmitted());
  }

  async live(length: number): Promise<void> {
    clock.now = () => this.now;
    for (const device of this.devices) this.apps.push(await device.logIn('rep.sfa'));
    this.user = (await this.app.get(AuthenticatedUserService).getAuthenticatedUserP())!.id!;
    const period = { start_date: '2024-05-01', end_date: '2024-05-31', month: 5, year: 2024 };
    await this.plans.upsertLocalP(record('visit_plans', { uuid: PLAN, owner_id: this.user, approval_status_id: DRAFT, ...period })); // prettier-ignore
    await this.add();
    await this.add();
    await this.send();
    this.place = 1;
    await this.synchronise();
    const {
      add,
      change,
      remove,
      request,
      recall,
      approve,
      reject,
      send,
      sendVisit,
      synchronise,
      repair,
      restart,
      fail,
    } = this;
    const actions = [add, add, change, remove, request, recall, approve, reject, send, send, sendVisit, synchronise, repair, restart, fail, fail]; // prettier-ignore
    for (let step = 0; step < length; step++) {
      this.now += 1000 * (1 + this.whole(90));
      this.place = this.whole(this.devices.length);
      await actions[this.whole(actions.length)].call(this).catch(() => undefined);
    }
  }

  /** The network is back, and the plan is to be submitted as it is. */
  async settle(): Promise<void> {
    this.backend.faults.clear();
    for (let round = 0; round < 8; round++) {
      this.place = round % this.devices.length;
      this.now += 120_000;
      await this.restart();
      await this.send();
      await this.synchronise();
      await this.visits.removeRemoteDeletedLocalData();
      if (round === 2) await this.request();
    }
  }

  /** What a device shows of the plan. */
  async outcome(place: number) {
    this.place = place;
    const shown = (rows: readonly RowValues[]) => rows.map((row) => `${row['location']}: ${row['status_id']}`).sort();
    const plan = await this.plans.findOneLocalP({ uuid: PLAN });
    const there = this.backend.data.rows('visits');
    return {
      unsent: [
        ...(await this.app.get(VisitPlanCascade).unsentUuids()),
        ...(await this.app.get(VisitCascade).unsentUuids()),
      ],
      here: shown((await this.visits.findLocalP()) as unknown as RowValues[]),
      there: shown(there),
      statusHere: plan?.approval_status_id,
      statusThere: this.backend.data.row('visit_plans', PLAN)?.['approval_status_id'],
    };
  }

  end(): Promise<unknown> {
    return Promise.all(this.devices.map((device) => device.end()));
  }

  private compareSubmitted(): void {
    const status = this.backend.data.row('visit_plans', PLAN)?.['approval_status_id'] as VisitPlanStatus;
    const visits = this.backend.data.rows('visits').map((visit) => visit['location']).sort().join(); // prettier-ignore
    if (![IN_APPROVAL, APPROVED].includes(status)) this.submitted = undefined;
    else if (this.submitted === undefined) this.submitted = visits;
    else if (this.submitted !== visits) this.lateChanges.push(`${this.submitted} became ${visits}`);
  }

  private get app(): Injector {
    return this.apps[this.place];
  }

  private get plans(): VisitPlanService {
    return this.app.get(VisitPlanService);
  }

  private get visits(): VisitService {
    return this.app.get(VisitService);
  }

  private whole(below: number): number {
    return Math.floor(this.random() * below);
  }

  private async isOpen(): Promise<boolean> {
    const plan = await this.plans.findOneLocalP({ uuid: PLAN });
    return plan?.approval_status_id === DRAFT && !plan.request_approval;
  }

  private async add(): Promise<void> {
    if (!(await this.isOpen())) return;
    const location = String(++this.marks);
    const visit = { owner_id: this.user, location, visit_plan_uuid: PLAN, status_id: VisitStatus.DRAFT };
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
    for (const { uuid } of await this.visits.updateIncorrectDraftVisitsStatus()) await this.runJob('visits', uuid);
  }

  private runJob(table: string, uuid: string): Promise<void> {
    return this.app.get(SingleEntitySyncService).singleEntitySync({ table, uuid }, new QueueJob({}));
  }

  /** One edition sends with it, the other only reads. */
  private async synchronise(): Promise<void> {
    const steps: Step[] = this.whole(2)
      ? ['VisitPlanService one-way', 'MyVisitsService one-way', 'ApprovalService one-way']
      : ['VisitPlanService two-way', 'StoreVisitService two-way', 'ApprovalService synchronizeVisitPlanApprovals()', 'ApprovalService two-way']; // prettier-ignore
    const runner = this.app.get(StepRunner);
    await runner.run(runner.operations(steps), 'plans');
  }

  private async restart(): Promise<void> {
    this.apps[this.place] = await this.devices[this.place].restart();
  }

  private async fail(): Promise<void> {
    const kind = FAULTS[this.whole(FAULTS.length)];
    // To a question for one row, and to a deletion, these are the back end's word that it is gone.
    const match = kind === 404 || kind === 422 ? 'POST' : '';
    this.backend.faults.add({ kind, match, after: this.whole(3), times: 1 + this.whole(2) });
  }
}

it('leaves one plan, submitted or approved with all its visits, whatever happened', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const { now } = clock;
  const [first, runs] = [Number(process.env['SEED'] ?? 1), Number(process.env['RUNS'] ?? 15)];
  for (let seed = first; seed < first + runs; seed++) {
    const history = new PlanHistory(seed);
    try {
      await history.live(30);
      await history.settle();
      expect(history.lateChanges, `seed ${seed}`).toEqual([]);
      for (const place of [0, 1]) {
        const { unsent, here, there, statusHere, statusThere } = await history.outcome(place);
        const story = `seed ${seed}, device ${place}`;
        expect([unsent, statusHere], story).toEqual([[], statusThere]);
        expect([IN_APPROVAL, APPROVED], story).toContain(statusHere);
        expect(here, story).toEqual(there);
        const status = statusHere === APPROVED ? VisitStatus.PLANNED : VisitStatus.DRAFT;
        expect(
          here.every((visit) => visit.endsWith(`: ${status}`)),
          story,
        ).toBe(true);
      }
    } finally {
      await history.end();
      clock.now = now;
    }
  }
}, 300_000);
