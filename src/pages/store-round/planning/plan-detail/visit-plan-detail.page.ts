import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  input,
  linkedSignal,
  untracked,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, closeOutline, cloudDownloadOutline, copyOutline, paperPlaneOutline } from 'ionicons/icons';
import { dayjs } from '../../../../core/time-zone';
import { UtilityService } from '../../../../core/utility.service';
import type { Visit } from '../../../../database/entities/visits/visit';
import { VisitPlanStatus } from '../../../../database/entities/visits/visit-plan';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { REQUEST_APPROVAL, VISIT_PLAN } from '../../../../services/approvals/approvables';
import { ApprovalRequests, PLAN_NOT_ACCEPTED } from '../../../../services/approvals/approval-requests.service';
import { StorePlanningService, type DayRange } from '../../../../services/visits/store-planning.service';
import { StoreVisitService } from '../../../../services/visits/store-visit.service';
import { OWNER } from '../../../../services/visits/visit-joins';
import { VisitPlanTemplateService } from '../../../../services/visits/visit-plan-template.service';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { liveRead } from '../../../../shared/lists/live-read';
import { pageVisibility } from '../../../../shared/lists/page-visibility';
import { ReorderListComponent } from '../../../../shared/lists/reorder-list.component';
import { RowDirective } from '../../../../shared/lists/row.directive';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../../shared/pages/record-editor';
import { RecordPageComponent } from '../../../../shared/pages/record-page.component';
import { UnsavedInputService } from '../../../../shared/pages/unsaved-input.service';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { clampWallTime } from '../../../../shared/pipes/wall-time';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { planBadge } from '../../../../shared/ui/approval-tone';
import { CardComponent } from '../../../../shared/ui/card.component';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { DatePickerComponent } from '../../../../shared/ui/date-picker.component';
import { FactComponent } from '../../../../shared/ui/fact.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { WeekBarComponent } from '../../../../shared/ui/week-bar.component';
import { addDays, weekOf } from '../../../../shared/ui/week-days';
import { AddStoreModal } from '../add-store.modal';
import { isOpenDay, isWithin, nextOpenDay, type OpenDays } from './open-days';
import { PlanApprovalComponent } from './plan-approval.component';
import { planCards } from './plan-cards';
import { TemplateSelectModal } from './template-select.modal';
import { visitData } from './visit-data';

type PlannedVisit = Visit & {
  address_address?: string | null;
  contact_full_name?: string | null;
  last_visit?: string;
};

const SECTION = 'visit-plan-detail';
const DIALOG = 'visitPlanDetail.message.dialog';

/**
 * A plan of store visits, day by day. Its owner fills the days until he submits it; stores and their order are stored at
 * once, name and range when the screen is left or the app put aside, and then all of it leaves together. A manager
 * decides about it.
 */
@Component({
  selector: 'page-visit-plan-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ActionBarComponent,
    ActionComponent,
    CardComponent,
    DatePickerComponent,
    FactComponent,
    IonButton,
    IonIcon,
    IonSpinner,
    ListStateComponent,
    PlanApprovalComponent,
    RecordCardsComponent,
    RecordPageComponent,
    ReorderListComponent,
    RowComponent,
    RowDirective,
    TranslatePipe,
    WeekBarComponent,
  ],
  templateUrl: './visit-plan-detail.page.html',
  styles: `
    .week {
      display: flex;
      align-items: center;
      gap: 10px;
      margin: 0 4px 8px;
    }
    h2 {
      margin: 0;
      font-size: 1.0625rem;
      font-weight: 650;
    }
    .week > :is(h2, app-date-picker) {
      flex: none;
    }
    /* Its words take two lines where the row has no room for them. */
    .week > ion-button {
      min-width: 0;
      margin-inline-start: auto;
      white-space: normal;
    }
    /* In the place of the text, or the wider button would push the week down. */
    .hidden {
      opacity: 0;
    }
    ion-spinner {
      position: absolute;
      width: 18px;
      height: 18px;
    }
  `,
})
export class VisitPlanDetailPage {
  private readonly confirm = inject(ConfirmService);
  private readonly me = inject(CurrentUser);
  private readonly pickers = inject(PickerService);
  private readonly planning = inject(StorePlanningService);
  private readonly requests = inject(ApprovalRequests);
  private readonly sending = inject(SavedRecordsService);
  private readonly storeVisits = inject(StoreVisitService);
  private readonly templates = inject(VisitPlanTemplateService);
  private readonly utility = inject(UtilityService);

  readonly uuid = input.required<string>();

  protected readonly icons = { addOutline, closeOutline, cloudDownloadOutline, copyOutline, paperPlaneOutline };
  protected readonly cards = planCards();
  protected readonly data = visitData();
  /** Something of the plan was stored since its job was queued last. */
  private isUnsent = false;

  protected readonly editor = recordEditor({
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
  protected readonly isManager = computed(() => this.me.may(Permission.VISIT_PLAN_APPROVAL_QUORVANE_APP));
  protected readonly badge = computed(() =>
    planBadge(this.editor.record() ?? { approval_status_id: null, request_approval: null }),
  );
  /** Only the owner edits a draft: what others change in it would never be sent. */
  protected readonly canEdit = computed((): boolean => {
    const plan = this.editor.storedRecord();
    const isMine = !plan?.owner_id || plan.owner_id === this.me.user()?.id;
    return plan?.approval_status_id === VisitPlanStatus.DRAFT && !plan.request_approval && isMine;
  });

  /** The days of the plan as they stand in the form, saved or not. */
  protected readonly range = computed(
    (): DayRange | undefined => {
      const plan = this.editor.record();
      return plan && { from: plan.start_date ?? '', to: plan.end_date ?? '' };
    },
    { equal: (a, b) => a?.from === b?.from && a?.to === b?.to },
  );
  protected readonly day = linkedSignal<DayRange | undefined, string | undefined>({
    source: this.range,
    computation: (range, before) => range && clampWallTime(before?.value ?? range.from, range.from, range.to),
  });
  protected readonly days = computed(() => weekOf(this.day() ?? '', 1));
  protected readonly week = computed(() => dayjs.utc(this.day()).isoWeek());
  private readonly planned = liveRead({
    read: () => this.planning.plannedDays({ uuid: this.uuid() }),
    tables: ['calendar_events', 'visits'],
  });
  private readonly open = computed((): OpenDays => {
    const range = this.range() ?? { from: '', to: '' };
    return { range, beyond: (this.planned.value() ?? []).filter((day) => !isWithin(day, range)) };
  });
  protected readonly outside = computed(() => this.days().filter((day) => !isOpenDay(day, this.open())));
  protected readonly dayBefore = computed(() => nextOpenDay(addDays(this.days()[0], -1), -1, this.open()));
  protected readonly dayAfter = computed(() => nextOpenDay(addDays(this.days()[6], 1), 1, this.open()));
  /** The first and the last day that can be opened. */
  protected readonly ends = computed(() => {
    const { range, beyond } = this.open();
    const ends = [...beyond, range.from, range.to].sort();
    return { from: ends[0], to: ends.at(-1) };
  });
  /** Beyond the range stores can only be removed. */
  protected readonly canPlan = computed(() => this.canEdit() && isWithin(this.day() ?? '', this.open().range));

  protected readonly visits = liveRead({
    read: async () => {
      const day = this.day();
      if (!day) return [];
      const visits: PlannedVisit[] = await this.storeVisits.findLocalByVisitPlan({ uuid: this.uuid() }, day);
      const latest = await this.storeVisits.findLatestDays(visits.map(({ account_id }) => account_id));
      return visits.map((visit) => Object.assign(visit, { last_visit: latest.get(visit.account_id!) }));
    },
    tables: ['accounts', 'addresses', 'calendar_events', 'contacts', 'visits'],
  });

  protected readonly adding = singleAction(async () => {
    const visitPlanStores = (this.visits.value() ?? []).map(({ account_id }) => account_id);
    const day = this.day()!;
    const stores = await this.pickers.open(AddStoreModal, { visitPlanStores });
    if (!stores?.length || !(await this.mayChange())) return;
    await this.changed(this.planning.add({ uuid: this.uuid() }, day, stores));
  }, SECTION);
  protected readonly deletion = singleAction(async (visit: PlannedVisit) => {
    if (!(await this.confirm.askFor('visitPlanDetail.message.deleteStore', { destructive: true }))) return;
    if (!(await this.mayChange())) return;
    await this.changed(this.storeVisits.deleteP(visit));
    this.tell('visitPlanDetail.message.deleteStore.success');
  }, SECTION);
  protected readonly loading = singleAction(() => this.loadTemplate(), SECTION);
  protected readonly saving = singleAction(() => this.saveAsTemplate(), SECTION);
  protected readonly submission = singleAction(() => this.submit(), SECTION);

  constructor() {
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

  /** Each move counts, also one that follows before the last is stored. The list shows it already. */
  protected async order(visits: PlannedVisit[]): Promise<void> {
    this.isUnsent = true;
    try {
      await this.planning.order(visits);
    } catch (error) {
      await this.utility.handleError(error, SECTION);
      await this.visits.reload();
    }
  }

  protected chooseDay(day: string): void {
    const { from, to } = this.open().range;
    this.day.set(isOpenDay(day, this.open()) ? day : clampWallTime(day, from, to));
  }

  protected canDelete(visit: Visit): boolean {
    return this.canEdit() && visit.canDelete(this.me.user()?.id ?? 0);
  }

  /** Asked after every window and question: another device may have submitted the plan while they were open. */
  private mayChange(): Promise<boolean> {
    return this.requests.mayChange(VISIT_PLAN, this.uuid());
  }

  private async changed(writing: Promise<unknown>): Promise<void> {
    await writing;
    this.isUnsent = true;
    await this.visits.reload();
  }

  private async loadTemplate(): Promise<void> {
    const group = `${DIALOG}.loadVisitPlanTemplate`;
    const toAllWeeks = await this.confirm.askEither(group);
    if (toAllWeeks === undefined) return;
    const week = await this.pickers.open(TemplateSelectModal);
    if (!week || !(await this.mayChange())) return;
    const inside = this.days().filter((day) => isWithin(day, this.range()!));
    const range = toAllWeeks ? this.range()! : { from: inside[0], to: inside.at(-1)! };
    try {
      if (!(await this.planning.load({ uuid: this.uuid() }, week, range))) {
        return this.tell(`${group}.missingStores`, 'danger');
      }
    } catch (error) {
      await this.utility.handleError(error, SECTION, `${group}.error`);
      return;
    }
    await this.changed(Promise.resolve());
    this.utility.endNotices(`${group}.missingStores`, `${group}.error`);
    this.tell(`${group}.success`);
  }

  private async saveAsTemplate(): Promise<void> {
    const group = `${DIALOG}.saveWeekAsTemplate`;
    const name = await this.confirm.askText(group, { label: `${group}.templateName` });
    if (name === undefined) return;
    const details = JSON.stringify(await this.planning.weekOf({ uuid: this.uuid() }, this.days()));
    const { uuid } = await this.templates.upsertLocalP({ owner_id: this.me.user()?.id, name, details });
    await this.sending.send({ table: 'visit_plan_templates', uuid }, 'with the synchronisation');
    this.tell(`${group}.success`);
  }

  private async submit(): Promise<void> {
    const group = `${DIALOG}.submitForApproval`;
    if (!(await this.confirm.askFor(group)) || !(await this.mayChange())) return;
    if (this.editor.isChanged() && (await this.editor.save()) !== 'saved') return;
    if (!(await this.editor.store(REQUEST_APPROVAL))) return;
    this.utility.presentI18nToast({ key: `${group}.success`, ends: [PLAN_NOT_ACCEPTED] });
    this.isUnsent = true;
    await this.send({ success: 'visitPlanning.message.info.visitPlanSubmittedForApproval' });
  }

  /** With all its visits, by one job. */
  private async send(finishMessage?: { success: string }): Promise<void> {
    if (!this.isUnsent) return;
    this.isUnsent = false;
    await this.sending.send({ table: 'visit_plans', uuid: this.uuid() }, 'at once', { finishMessage });
  }

  private tell(key: string, color?: string): void {
    this.utility.presentI18nToast({ key, color });
  }
}
