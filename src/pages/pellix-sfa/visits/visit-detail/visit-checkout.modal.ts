/*
 * Collects the activity types and the notes of a visit and checks the visit out with them. The
 * form starts from what the visit already holds, and saving passes the results to
 * VisitStepsService. The modal closes with `true` when the service reports success. While the save
 * runs, a line tells that the position is being found; it fades in after half a second, so a quick
 * save does not make it flash.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import type { Visit } from '../../../../database/entities/visits/visit';
import { editedCopy } from '../../../../shared/pages/edited-copy';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import type { RecordCard } from '../../../../shared/pages/record-field';
import { standardListChoices } from '../../../../shared/pages/standard-list-choices';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { FormModalComponent } from '../../../../shared/ui/form-modal.component';
import { VisitStepsService } from './visit-steps.service';

/**
 * The part of a visit that is edited here, under the visit's own field names.
 */
interface Results {
  /** Ids as a JSON list. */
  activity_type_ids: string;
  visit_notes: string;
}

/** Asks what a visit of "Pellix SFA" was about and completes it. */
@Component({
  selector: 'visit-checkout',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, IonSpinner, RecordCardsComponent, TranslatePipe],
  template: `<app-form-modal
    title="visitDetail.checkOut"
    saveText="visitDetail.checkOut"
    [form]="form"
    (closed)="close()"
  >
    <app-record-cards [editor]="form" [cards]="cards" />
    @if (form.isSaving()) {
      <p role="status"><ion-spinner aria-hidden="true" />{{ 'visitDetail.findingPosition' | translate }}</p>
    }
  </app-form-modal>`,
  styles: `
    p {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: 10px;
      color: var(--muted);
      animation: appear 0.2s 0.5s both;
    }
    @keyframes appear {
      from {
        opacity: 0;
      }
    }
  `,
})
export class VisitCheckoutModal {
  /**
   * A signal, since the choices of a standard list may arrive after the modal is built.
   */
  private readonly activityTypes = standardListChoices('SelectionVisitActivityTypes');
  private readonly steps = inject(VisitStepsService);

  readonly visit = input.required<Visit>();
  /** With `true` once the visit is completed. */
  readonly close = closeOwnModal<true>();

  protected readonly form = editedCopy<Results>({
    values: () => ({
      activity_type_ids: this.visit().activity_type_ids || '[]',
      visit_notes: this.visit().visit_notes,
    }),
    // Ties what is kept of the entries to this one visit by its uuid.
    keptFor: () => this.visit().uuid,
    required: ['activity_type_ids'],
    incomplete: null,
    // `checkOut` gets a copy of the results, so changes to that object do not touch the form's
    // record. If it returns false, the modal stays open with the entries in place; `until` is
    // passed on unchanged.
    save: async (results, until) => {
      if (await this.steps.checkOut(this.visit(), { ...results }, until)) this.close(true);
    },
  });
  protected readonly cards: RecordCard<Results>[] = [
    {
      fields: [
        {
          label: 'visitDetail.selectVisitType',
          name: 'activity_type_ids',
          // Called as a function, so the field picks up the activity types once they are there.
          // Several may be chosen, hence the JSON list in the record.
          choices: () => this.activityTypes(),
          several: true,
          wide: true,
        },
        { label: 'newVisit.notes', name: 'visit_notes', kind: 'long' },
      ],
    },
  ];
}
