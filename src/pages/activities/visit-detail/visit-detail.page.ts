import { ChangeDetectionStrategy, Component, computed, effect, inject, input, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { VisitStatus, type Visit } from '../../../database/entities/visits/visit';
import { ACCOUNT, CAMPAIGN, LIVE_EVENT } from '../../../services/visits/visit-joins';
import { VisitService } from '../../../services/visits/visit.service';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import { untilLeft } from '../../../shared/lists/page-visibility';
import { RelatedListComponent, type RelatedList } from '../../../shared/lists/related-list.component';
import { RecordCardsComponent } from '../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../shared/pages/record-editor';
import { RecordPageComponent } from '../../../shared/pages/record-page.component';
import { PickerService } from '../../../shared/pickers/picker.service';
import { taskList } from '../../../shared/tasks/task-list';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { singleAction } from '../../../shared/ui/single-action';
import { needsActivityTypes } from '../../../shared/visits/activity-types';
import { attendeeList } from './attendee-list';
import { campaignList } from './campaign-list';
import { distributionList, pricingList } from './store-check-lists';
import { surveyList } from './survey-list';
import { visitCards } from './visit-cards';
import { VisitCheckoutModal } from './visit-checkout.modal';
import { VisitStepsService } from './visit-steps.service';

interface Step {
  label: string;
  /** Colour of the button. A step back, such as reopening a visit, has none. */
  color?: string;
  take: (visit: Visit) => Promise<unknown>;
}

type VisitKey = Pick<Visit, 'uuid' | 'id'>;

/** A visit among the activities of "Quorvane", with everything noted at it, and its way from check-in to check-out. */
@Component({
  selector: 'page-visit-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, IonSpinner, RecordCardsComponent, RecordPageComponent, RelatedListComponent, TranslatePipe],
  template: `<app-record-page title="visits.detail" [editor]="editor" [name]="editor.record()?.calendar_event_subject">
    @if (step(); as step) {
      <ion-button
        slot="actions"
        size="small"
        [color]="step.color"
        [fill]="step.color && !editor.isEditing() ? 'solid' : 'outline'"
        [disabled]="taking.running() || editor.isSaving()"
        (click)="taking.start(step)"
      >
        @if (taking.running()) {
          <ion-spinner slot="start" aria-hidden="true" />
        }
        {{ step.label | translate }}
      </ion-button>
    }
    <app-record-cards [editor]="editor" [cards]="cards" />
    @for (visit of shown(); track visit.uuid) {
      <div class="beside">
        @for (list of shortLists; track list.title) {
          <app-related-list [list]="list" [owner]="visit" />
        }
      </div>
      @for (list of lists; track list.title) {
        <app-related-list [list]="list" [owner]="visit" />
      }
    }
  </app-record-page>`,
  styles: `
    @media (min-width: 960px) {
      .beside {
        display: grid;
        grid-template-columns: repeat(3, minmax(0, 1fr));
        gap: 16px;
      }
    }
    ion-spinner {
      width: 18px;
      height: 18px;
      margin-inline-end: 6px;
    }
  `,
})
export class VisitDetailPage {
  private readonly confirm = inject(ConfirmService);
  private readonly me = inject(CurrentUser);
  private readonly pickers = inject(PickerService);
  private readonly steps = inject(VisitStepsService);
  private readonly untilLeft = untilLeft();
  private readonly visits = inject(VisitService);

  readonly uuid = input.required<string>();

  protected readonly editor = recordEditor({
    service: this.visits,
    relations: [ACCOUNT, LIVE_EVENT, CAMPAIGN],
    // Who plans the visits of stores changes them in their plans.
    readonly: () =>
      this.me.may(Permission.VISIT_PLANNING_MANAGEMENT_QUORVANE_APP, Permission.VISIT_PLAN_APPROVAL_QUORVANE_APP),
    required: () => (needsActivityTypes(this.me.user()) ? ['activity_type_ids'] : []),
    companions: {
      joined: ['calendar_event'],
      save: (visit, { calendar_event: calendarEvent }) =>
        // A visit without a calendar event here may have one on the back end: no second one is made.
        Object.keys(calendarEvent).length
          ? this.visits.saveWholeVisits([{ visit, calendarEvent }])
          : this.visits.upsertLocalP(visit),
    },
    messages: {
      saved: 'visits.message.info.editedLocalSucceed',
      incomplete: 'visits.message.info.activityTypesRequired',
    },
  });
  protected readonly cards = visitCards();
  /** Names only: a tablet has room for them side by side. */
  protected readonly shortLists: RelatedList<VisitKey>[] = [attendeeList(), surveyList(), campaignList()];
  protected readonly lists: RelatedList<VisitKey>[] = [taskList('Visit'), distributionList(), pricingList()];

  /** The lists begin anew with another visit, not with each letter that is typed. */
  protected readonly shown = computed(
    (): VisitKey[] => {
      const visit = this.editor.record();
      return visit ? [{ uuid: visit.uuid, id: visit.id }] : [];
    },
    { equal: ([before], [now]) => before?.uuid === now?.uuid && before?.id === now?.id },
  );

  private readonly stepsFrom: Record<number, Step | undefined> = {
    [VisitStatus.PLANNED]: {
      label: 'buttons.checkin',
      color: 'success',
      take: (visit) => this.steps.checkIn(visit, this.untilLeft()),
    },
    [VisitStatus.IN_PROGRESS]: {
      label: 'buttons.checkout',
      color: 'danger',
      take: async ({ uuid, visit_notes }) => {
        const typed = await this.pickers.open(VisitCheckoutModal, { uuid, notes: visit_notes });
        if (typed) this.takeNotes(typed.notes);
      },
    },
    [VisitStatus.COMPLETED]: {
      label: 'buttons.reopen',
      take: async (visit) => {
        const isSure = await this.confirm.askFor('visits.message.dialog.reopenVisit', { destructive: true });
        if (isSure && (await this.steps.reopen(visit))) this.takeNotes('');
      },
    },
  };
  protected readonly step = computed(() =>
    this.editor.isReadonly() ? undefined : this.stepsFrom[this.editor.record()?.status_id ?? 0],
  );
  protected readonly taking = singleAction(async ({ take }: Step) => {
    await take(this.editor.record()!);
    await this.editor.refresh();
    // Nothing is left to save.
    if (!this.editor.isChanged()) this.editor.cancel();
  }, 'visit-detail');

  constructor() {
    effect(() => {
      const uuid = this.uuid();
      untracked(() => void this.editor.load(uuid));
    });
  }

  /**
   * What was noted at a step replaces what was typed here: the next save must not bring that back. Notes of a check-out
   * that was given up wait here for the next one, or to be saved.
   */
  private takeNotes(notes: string): void {
    this.editor.edit();
    this.editor.change('visit_notes', notes);
  }
}
