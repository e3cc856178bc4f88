import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';
import { editedCopy } from '../../../shared/pages/edited-copy';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { CardComponent } from '../../../shared/ui/card.component';
import { FieldComponent } from '../../../shared/ui/field.component';
import { FieldsComponent } from '../../../shared/ui/fields.component';
import { FormModalComponent } from '../../../shared/ui/form-modal.component';
import { VisitStepsService } from './visit-steps.service';

/** Asks for the notes of a visit among the activities of "Quorvane" and completes it. */
@Component({
  selector: 'modal-visit-checkout',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, FieldComponent, FieldsComponent, FormModalComponent, IonTextarea, TranslatePipe],
  template: `<app-form-modal
    keepsInput
    title="visits.form.checkout"
    saveText="buttons.checkout"
    [form]="form"
    (closed)="giveUp()"
  >
    <app-card>
      <app-fields>
        <app-field label="visits.form.visitNotes" wide>
          <ion-textarea
            autocapitalize="sentences"
            [rows]="10"
            [placeholder]="'visits.form.checkoutVisitNotes' | translate"
            [value]="form.record().notes"
            (ionInput)="form.change('notes', $event.detail.value ?? '')"
          /> </app-field
      ></app-fields>
    </app-card>
  </app-form-modal>`,
})
export class VisitCheckoutModal {
  private readonly steps = inject(VisitStepsService);

  readonly uuid = input.required<string>();
  /** What is noted already. */
  readonly notes = input('');
  /** With the notes as they were typed, also where the visit goes on. */
  readonly close = closeOwnModal<{ notes: string }>();

  protected readonly form = editedCopy({
    values: () => ({ notes: this.notes() }),
    keptFor: () => this.uuid(),
    save: async ({ notes }, until) => {
      if (await this.steps.checkOut({ uuid: this.uuid() }, notes, until)) this.close({ notes });
    },
  });

  protected giveUp(): void {
    this.form.giveUp();
    this.close(this.form.isChanged() ? this.form.record() : undefined);
  }
}
