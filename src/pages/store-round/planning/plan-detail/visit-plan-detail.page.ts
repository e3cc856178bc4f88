/*
 * Ties the plan's screen together: OpenPlan holds the record, the shown day and its visits, while
 * the actions here ask the user, change the stored data and report back. Actions that change the
 * plan ask their questions first, then check that it may still be changed, then write, and then
 * call changed so that the visits are read again and the plan counts as unsent. Submitting saves
 * open input, stores the request and sends the plan at once. Saving a week as a template leaves
 * the plan untouched.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, closeOutline, cloudDownloadOutline, copyOutline, paperPlaneOutline } from 'ionicons/icons';
import { AppStateService } from '../../../../core/app-state.service';
import { UtilityService } from '../../../../core/utility.service';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { REQUEST_APPROVAL, VISIT_PLAN } from '../../../../services/approvals/approvables';
import { ApprovalRequests, PLAN_NOT_ACCEPTED } from '../../../../services/approvals/approval-requests.service';
import { StorePlanningService } from '../../../../services/visits/store-planning.service';
import { StoreVisitService } from '../../../../services/visits/store-visit.service';
import { VisitPlanTemplateService } from '../../../../services/visits/visit-plan-template.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { ReorderListComponent } from '../../../../shared/lists/reorder-list.component';
import { RowDirective } from '../../../../shared/lists/row.directive';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import { RecordPageComponent } from '../../../../shared/pages/record-page.component';
import { PickerService } from '../../../../shared/pickers/picker.service';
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
import { AddStoreModal } from '../add-store.modal';
import { isWithin } from './open-days';
import { OpenPlan, type PlannedVisit } from './open-plan';
import { PlanApprovalComponent } from './plan-approval.component';
import { planCards } from './plan-cards';
import { TemplateSelectModal } from './template-select.modal';
import { visitData } from './visit-data';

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
      flex-wrap: wrap;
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
      flex: 1 1 min-content;
      max-width: max-content;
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
  private readonly appState = inject(AppStateService);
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
  /**
   * Built once for each page, because the cards remember the earliest start they have shown.
   */
  protected readonly cards = planCards();
  protected readonly data = visitData();
  /**
   * Has to be created in a field initialiser, since OpenPlan injects its services. The uuid is
   * passed as a function because a required input has no value yet at this point.
   */
  protected readonly plan = new OpenPlan(() => this.uuid());
  protected readonly isManager = computed(() => this.me.may(Permission.VISIT_PLAN_APPROVAL_QUORVANE_APP));
  /**
   * Until the record is loaded the badge is worked out from a plan without status and without
   * request.
   */
  protected readonly badge = computed(() =>
    planBadge(this.plan.editor.record() ?? { approval_status_id: null, request_approval: null }),
  );

  protected readonly adding = singleAction(async () => {
    const visitPlanStores = (this.plan.visits.value() ?? []).map(({ account_id }) => account_id);
    // Taken before the window opens, so the stores go to the day from which it was opened. The
    // accounts already planned for that day are handed to the window as well.
    const day = this.plan.day()!;
    const stores = await this.pickers.open(AddStoreModal, { visitPlanStores });
    // Closing the window and choosing no store both end here, before the check is made.
    if (!stores?.length || !(await this.plan.mayChange())) return;
    await this.planning.add({ uuid: this.uuid() }, day, stores);
    await this.plan.changed();
  }, SECTION);
  /**
   * The check follows the question, because the plan may have been submitted elsewhere while the
   * question was open. Success is told only after the visits were read again.
   */
  protected readonly deletion = singleAction(async (visit: PlannedVisit) => {
    if (!(await this.confirm.askFor('visitPlanDetail.message.deleteStore', { destructive: true }))) return;
    if (!(await this.plan.mayChange())) return;
    await this.storeVisits.deleteP(visit);
    await this.plan.changed();
    this.tell('visitPlanDetail.message.deleteStore.success');
  }, SECTION);
  protected readonly loading = singleAction(() => this.loadTemplate(), SECTION);
  protected readonly saving = singleAction(() => this.saveAsTemplate(), SECTION);
  protected readonly submission = singleAction(() => this.submit(), SECTION);

  private async loadTemplate(): Promise<void> {
    const group = `${DIALOG}.loadVisitPlanTemplate`;
    const toAllWeeks = await this.confirm.askEither(group);
    // Three outcomes: undefined is a cancel, true fills the whole range, and false fills only the
    // shown week.
    if (toAllWeeks === undefined) return;
    const week = await this.pickers.open(TemplateSelectModal);
    if (!week || !(await this.plan.mayChange())) return;
    const whole = this.plan.range()!;
    // A week at the edge of the plan is cut to its range. With a plan from 2024-05-08 to
    // 2024-05-31 and the week of 6 to 12 May on screen, the template is loaded from 05-08 to
    // 05-12; for all weeks it would be 05-08 to 05-31.
    const inside = this.plan.days().filter((day) => isWithin(day, whole));
    const range = toAllWeeks ? whole : { from: inside[0], to: inside.at(-1)! };
    try {
      // A falsy result is told as missing stores and an exception as an error. Both leave before
      // changed is called, so neither marks the plan as unsent.
      if (!(await this.planning.load({ uuid: this.uuid() }, week, range))) {
        return this.tell(`${group}.missingStores`, 'danger');
      }
    } catch (error) {
      await this.utility.handleError(error, SECTION, `${group}.error`);
      return;
    }
    await this.plan.changed();
    // Notices of an earlier failed attempt would contradict the success told next, so both are
    // ended first.
    this.utility.endNotices([`${group}.missingStores`, `${group}.error`]);
    this.tell(`${group}.success`);
  }

  private async saveAsTemplate(): Promise<void> {
    const group = `${DIALOG}.saveWeekAsTemplate`;
    const name = await this.confirm.askText(group, { label: `${group}.templateName` });
    if (name === undefined) return;
    // All seven days of the shown week are passed, without cutting them to the plan's range as
    // loading does.
    const details = JSON.stringify(await this.planning.weekOf({ uuid: this.uuid() }, this.plan.days()));
    const { uuid } = await this.templates.upsertLocalP({ owner_id: this.me.user()?.id, name, details });
    // A template can wait for the next synchronisation, unlike the plan, which OpenPlan sends at
    // once.
    await this.sending.send({ table: 'visit_plan_templates', uuid }, 'with the synchronisation');
    this.tell(`${group}.success`);
  }

  private async submit(): Promise<void> {
    const group = `${DIALOG}.submitForApproval`;
    const { editor } = this.plan;
    // Read before the question is put, so that mayRequest gets the state from before the dialog
    // was open and not one that came in meanwhile.
    const seen = await this.requests.seen(VISIT_PLAN, this.uuid());
    if (!(await this.confirm.askFor(group)) || !(await this.requests.mayRequest(VISIT_PLAN, this.uuid(), seen))) return;
    // Name and range may still be unsaved in the form. They have to be stored before the request,
    // and any result other than 'saved' stops the submission, or the plan would be submitted
    // without them.
    if (editor.isChanged() && (await editor.save()) !== 'saved') return;
    if (!(await editor.store(REQUEST_APPROVAL))) return;
    // Offline nothing is being sent yet.
    const told = this.appState.state.hasInternetConnection ? 'success' : 'successWithoutApproval';
    const key = `${group}.${told}`;
    // A notice that an earlier request was not accepted no longer applies once a new one is
    // stored.
    this.utility.presentI18nToast({ key, ends: [PLAN_NOT_ACCEPTED] });
    // The finish message makes OpenPlan send the plan even if nothing else was changed since the
    // last job. It names the key of the notice shown just before, in whichever of its two
    // wordings, as the one to end.
    await this.plan.send({ success: 'visitPlanning.message.info.visitPlanSubmittedForApproval', ends: [key] });
  }

  private tell(key: string, color?: string): void {
    this.utility.presentI18nToast({ key, color });
  }
}
