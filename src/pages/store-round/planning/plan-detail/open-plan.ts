import { computed, DestroyRef, effect, inject, linkedSignal, untracked } from '@angular/core';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { dayjs } from '../../../../core/time-zone';
import { UtilityService } from '../../../../core/utility.service';
import type { QueueJobFinishMessage } from '../../../../database/entities/system/queue-job';
import type { Visit } from '../../../../database/entities/visits/visit';
import { VisitPlanStatus } from '../../../../database/entities/visits/visit-plan';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { VISIT_PLAN } from '../../../../services/approvals/approvables';
import { ApprovalRequests } from '../../../../services/approvals/approval-requests.service';
import { StorePlanningService, type DayRange } from '../../../../services/visits/store-planning.service';
import { StoreVisitService } from '../../../../services/visits/store-visit.service';
import { VisitLists } from '../../../../services/visits/visit-lists.service';
import { OWNER } from '../../../../services/visits/visit-joins';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { CurrentUser } from '../../../../session/current-user';
import { liveRead } from '../../../../shared/lists/live-read';
import { pageVisibility } from '../../../../shared/lists/page-visibility';
import { recordEditor } from '../../../../shared/pages/record-editor';
import { UnsavedInputService } from '../../../../shared/pages/unsaved-input.service';
import { clampWallTime } from '../../../../shared/pipes/wall-time';
import { addDays, weekOf } from '../../../../shared/ui/week-days';
import { isOpenDay, isWithin, nextOpenDay, type OpenDays } from './open-days';

export type PlannedVisit = Visit & {
  address_address?: string | null;
  contact_full_name?: string | null;
  last_visit?: string;
};

/**
 * The plan that a screen shows, one day of it at a time. What was changed leaves together when the screen is left or
 * the app put aside. Call it where a field is declared.
 */
export class OpenPlan {
  private readonly me = inject(CurrentUser);
  private readonly planning = inject(StorePlanningService);
  private readonly requests = inject(ApprovalRequests);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly visitLists = inject(VisitLists);
  private readonly storeVisits = inject(StoreVisitService);
  private readonly utility = inject(UtilityService);
  /** Something of the plan was stored since its job was queued last. */
  private isUnsent = false;

  readonly editor = recordEditor({
    service: inject(VisitPlanService),
    relations: [OWNER],
    readonly: (): boolean => !this.canEdit(),
    alwaysEdited: true,
    savesWhenLeft: true,
    required: ['name'],
    leaves: 'by the screen',
    // What was typed stays in the form, though another device may have submitted the plan since.
    check: () => this.mayChange(),
    saved: () => (this.isUnsent = true),
  });
  /** Only the owner edits a draft: what others change in it would never be sent. */
  readonly canEdit = computed((): boolean => {
    const plan = this.editor.storedRecord();
    const isMine = !plan?.owner_id || plan.owner_id === this.me.user()?.id;
    return plan?.approval_status_id === VisitPlanStatus.DRAFT && !plan.request_approval && isMine;
  });

  /** The days of the plan as they stand in the form, saved or not. */
  readonly range = computed(
    (): DayRange | undefined => {
      const plan = this.editor.record();
      return plan && { from: plan.start_date ?? '', to: plan.end_date ?? '' };
    },
    { equal: (a, b) => a?.from === b?.from && a?.to === b?.to },
  );
  readonly day = linkedSignal<DayRange | undefined, string | undefined>({
    source: this.range,
    // A plan that came without dates shows this week.
    computation: (range, before) =>
      range &&
      clampWallTime(before?.value ?? (range.from || DateTimeHelper.localSqlDateString()), range.from, range.to),
  });
  readonly days = computed(() => weekOf(this.day() ?? '', 1));
  readonly week = computed(() => dayjs.utc(this.day()).isoWeek());
  private readonly planned = liveRead({
    read: () => this.planning.plannedDays({ uuid: this.uuid() }),
    tables: ['calendar_events', 'visits'],
  });
  private readonly open = computed((): OpenDays => {
    const range = this.range() ?? { from: '', to: '' };
    return { range, beyond: (this.planned.value() ?? []).filter((day) => !isWithin(day, range)) };
  });
  readonly outside = computed(() => this.days().filter((day) => !isOpenDay(day, this.open())));
  readonly dayBefore = computed(() => nextOpenDay(addDays(this.days()[0], -1), -1, this.open()));
  readonly dayAfter = computed(() => nextOpenDay(addDays(this.days()[6], 1), 1, this.open()));
  /** The first and the last day that can be opened. */
  readonly ends = computed(() => {
    const { range, beyond } = this.open();
    const ends = [...beyond, range.from, range.to].sort();
    return { from: ends[0], to: ends.at(-1) };
  });
  /** Beyond the range stores can only be removed. */
  readonly canPlan = computed(() => this.canEdit() && isWithin(this.day() ?? '', this.open().range));

  /** Those of the day. */
  readonly visits = liveRead({
    read: async () => {
      const day = this.day();
      if (!day) return [];
      const visits: PlannedVisit[] = await this.storeVisits.findLocalByVisitPlan({ uuid: this.uuid() }, day);
      const latest = await this.visitLists.findLatestDays(visits.map(({ account_id }) => account_id));
      return visits.map((visit) => Object.assign(visit, { last_visit: latest.get(visit.account_id!) }));
    },
    tables: ['accounts', 'addresses', 'calendar_events', 'contacts', 'visits'],
  });

  constructor(private readonly uuid: () => string) {
    effect(() => {
      const uuid = this.uuid();
      untracked(() => void this.editor.load(uuid));
    });
    pageVisibility(
      () => undefined,
      () => void this.send(),
    );
    inject(UnsavedInputService).whenPutAside(() => this.send(), inject(DestroyRef));
  }

  chooseDay(day: string): void {
    const { from, to } = this.open().range;
    this.day.set(isOpenDay(day, this.open()) ? day : clampWallTime(day, from, to));
  }

  canDelete(visit: Visit): boolean {
    return this.canEdit() && visit.canDelete(this.me.user()?.id ?? 0);
  }

  /** Asked after every window and question: another device may have submitted the plan while they were open. */
  mayChange(): Promise<boolean> {
    return this.requests.mayChange(VISIT_PLAN, this.uuid());
  }

  /** Each move counts, also one that follows before the last is stored. The list shows it already. */
  async order(visits: PlannedVisit[]): Promise<void> {
    this.isUnsent = true;
    try {
      await this.planning.order(visits);
    } catch (error) {
      await this.utility.handleError(error, 'visit-plan-detail');
      await this.visits.reload();
    }
  }

  /** Visits of it were added or removed. */
  async changed(): Promise<void> {
    this.isUnsent = true;
    await this.visits.reload();
  }

  /** With all its visits, by one job. */
  async send(finishMessage?: QueueJobFinishMessage): Promise<void> {
    if (!this.isUnsent && !finishMessage) return;
    this.isUnsent = false;
    await this.savedRecords.send({ table: 'visit_plans', uuid: this.uuid() }, 'at once', { finishMessage });
  }
}
