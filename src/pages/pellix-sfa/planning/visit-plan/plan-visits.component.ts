/*
 * Shows the visits that a plan has on one day and lets the user reorder or remove them and change
 * who takes part. The visits are read with their people in one go. Reordering and leaving a person
 * out go through settle(), which checks that the plan may still change and otherwise puts the
 * stored state back on the screen. Removing a visit and adding people wait for a dialog or a modal
 * first and do the same check afterwards.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOutline } from 'ionicons/icons';
import { UtilityService } from '../../../../core/utility.service';
import type { Visit } from '../../../../database/entities/visits/visit';
import type { VisitPlan } from '../../../../database/entities/visits/visit-plan';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { StorePlanningService } from '../../../../services/visits/store-planning.service';
import { StoreVisitService } from '../../../../services/visits/store-visit.service';
import { VisitAttendeeService, type VisitPerson } from '../../../../services/visits/visit-attendee.service';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { AccountIconComponent } from '../../../../shared/accounts/account-icon.component';
import { liveRead } from '../../../../shared/lists/live-read';
import { ReorderListComponent } from '../../../../shared/lists/reorder-list.component';
import { RowDirective } from '../../../../shared/lists/row.directive';
import { ChosenRowsComponent } from '../../../../shared/pickers/chosen-rows.component';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { DateFormatPipe } from '../../../../shared/pipes/date-format.pipe';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { FactComponent } from '../../../../shared/ui/fact.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { AddAttendeesModal } from '../../../../shared/visits/add-attendees.modal';
import { isLost } from '../../../../shared/visits/visit-card.component';
import { PlanChanges } from '../plan-changes.service';

/** With its account as the read joins it, and who takes part. */
type PlannedVisit = Visit & {
  account_name2?: string | null;
  account_external_id?: string | null;
  account_sap_id?: string | null;
  account_is_prospect?: number | null;
  account_ocf_account_type_3_id?: number | null;
  account_holder_fullname?: string | null;
  address_address?: string | null;
  calendar_event_is_all_day_event?: number | null;
  /**
   * Not a column: read() adds it to each visit, as an empty list where nobody takes part.
   */
  people: VisitPerson[];
};

/** The visits of a plan on one day, in the order in which the user wants to make them. */
@Component({
  selector: 'app-plan-visits',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AccountIconComponent,
    ChosenRowsComponent,
    DateFormatPipe,
    FactComponent,
    IonButton,
    IonIcon,
    ListStateComponent,
    ReorderListComponent,
    RowComponent,
    RowDirective,
    TranslatePipe,
  ],
  templateUrl: './plan-visits.component.html',
  styleUrl: './plan-visits.component.scss',
})
export class PlanVisitsComponent {
  private readonly attendees = inject(VisitAttendeeService);
  private readonly changes = inject(PlanChanges);
  private readonly confirm = inject(ConfirmService);
  private readonly pickers = inject(PickerService);
  private readonly planning = inject(StorePlanningService);
  private readonly plans = inject(VisitPlanService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly storeVisits = inject(StoreVisitService);
  private readonly utility = inject(UtilityService);

  readonly plan = input.required<VisitPlan>();
  readonly day = input.required<string>();
  readonly editable = input(false, { transform: booleanAttribute });
  readonly reordering = input(false, { transform: booleanAttribute });

  /** As text: a plan with new figures has the same visits. */
  private readonly uuid = computed(() => this.plan().uuid);
  protected readonly visits = liveRead({
    read: () => this.read(this.uuid(), this.day()),
    tables: ['visits', 'calendar_events', 'attendees'],
  });
  /**
   * 0 as long as nothing has been read, so it cannot tell an empty day from one that is still
   * loading.
   */
  readonly count = computed(() => this.visits.value()?.length ?? 0);

  protected readonly icon = closeOutline;
  protected readonly isLost = isLost;
  protected readonly nameOf = ({ name }: VisitPerson) => name;

  /**
   * The plan is checked after the user has confirmed, because it may have been submitted while the
   * question was open. The figures are counted again once the visit is gone; counting earlier
   * would still include it.
   */
  protected readonly removal = singleAction(async (visit: Visit) => {
    if (!(await this.confirm.askFor('visits.message.dialog.deleteVisit', { destructive: true }))) return;
    if (!(await this.changes.mayChange(this.plan()))) return;
    await this.plans.deleteVisitsAndRelatedData([visit]);
    await this.changes.recount(this.plan());
  }, 'plan-visits');

  /** The new order leaves with the next change of the plan. */
  protected order(visits: Visit[]): void {
    // Not awaited: settle() deals with an order that cannot be stored, and unlike a change of
    // people nothing is sent here.
    void this.settle(() => this.planning.order(visits));
  }

  /** The modal saves by itself, so this gives no people to `app-chosen-rows`. */
  protected readonly changePeople =
    ({ uuid: visitUuid }: Visit) =>
    async () => {
      // Handed over as a function, not as an answer, so that the modal can ask when it is about to
      // save rather than when it opens.
      const mayChange = () => this.changes.mayChange(this.plan());
      // Closing the modal without a result sends nothing.
      if (await this.pickers.open(AddAttendeesModal, { visitUuid, mayChange })) {
        await this.savedRecords.send(this.plan(), 'at once');
      }
      return undefined;
    };

  protected leaveOut(before: VisitPerson[], left: VisitPerson[]): void {
    // The list reports who is left, so the one who is gone is found by comparison: of a, b and c
    // with a and c left, it is b. The comparison is by object, so the list must hand back the same
    // objects, and exactly one person is expected to be missing.
    const gone = before.find((person) => !left.includes(person))!;
    void this.settle(async () => {
      await this.attendees.leaveOut(gone);
      // Sent only after the person has been taken out, so that the change is part of what leaves.
      await this.savedRecords.send(this.plan(), 'at once');
    });
  }

  /** The screen shows a change before it is stored. Where it cannot be, it reads again what is stored. */
  private async settle(change: () => Promise<void>): Promise<void> {
    try {
      // The await matters: without it a change that fails would reject outside this try, and
      // neither the message nor the reload would follow. A change that succeeds returns here and
      // skips the reload.
      if (await this.changes.mayChange(this.plan())) return await change();
    } catch (error) {
      await this.utility.handleError(error, 'plan-visits');
    }
    // Reached when the plan may not change and when the change has failed. In both cases the
    // screen is ahead of what is stored.
    await this.visits.reload();
  }

  private async read(uuid: string, date: string): Promise<PlannedVisit[]> {
    // Needs only the plan's uuid, so new figures of the plan give no reason to read the visits
    // again.
    const visits = await this.storeVisits.findLocalDayByVisitPlan({ visitPlan: { uuid }, date });
    // One read for the people of all visits, shared out below by the visit's uuid. The order of
    // the visits stays as it was found.
    const people = await this.attendees.findPeople(visits.map((visit) => visit.uuid));
    return visits.map((visit) =>
      Object.assign(visit, { people: people.filter(({ visitUuid }) => visitUuid === visit.uuid) }),
    );
  }
}
