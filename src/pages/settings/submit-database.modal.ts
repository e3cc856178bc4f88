/*
 * Lets the user write a title and a description for a submission and answers with them. The form
 * is an edited copy of the draft: typing goes through form.change, and the submit button through
 * form.save, which closes the modal with the result. Closing by the frame takes another way,
 * through leave, which is built on the same form.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';
import { editedCopy } from '../../shared/pages/edited-copy';
import { guardOwnModal } from '../../shared/pickers/guarded-modal';
import { closeOwnModal } from '../../shared/pickers/own-modal';
import { CardComponent } from '../../shared/ui/card.component';
import { FieldComponent } from '../../shared/ui/field.component';
import { ModalFrameComponent } from '../../shared/ui/modal-frame.component';

/** What the user tells about the database; both are optional. */
export interface Submission {
  title?: string;
  description?: string;
}

@Component({
  selector: 'app-submit-database-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, FieldComponent, IonButton, IonInput, IonTextarea, ModalFrameComponent, TranslatePipe],
  template: `<app-modal title="settings.labels.confirmSubmission" (closed)="leave()">
    <app-card>
      <app-field label="settings.labels.title">
        <ion-input
          [placeholder]="'settings.labels.optional' | translate"
          [value]="form.record().title"
          (ionInput)="form.change('title', $event.detail.value ?? '')"
        />
      </app-field>
      <app-field label="settings.labels.description">
        <ion-textarea
          autocapitalize="sentences"
          [placeholder]="'settings.labels.optional' | translate"
          [rows]="5"
          [value]="form.record().description"
          (ionInput)="form.change('description', $event.detail.value ?? '')"
        />
      </app-field>
    </app-card>
    <ion-button slot="footer" expand="block" (click)="form.save()">
      {{ 'settings.buttons.submit' | translate }}
    </ion-button>
  </app-modal>`,
  styles: `
    app-field + app-field {
      margin-top: 20px;
    }
  `,
})
export class SubmitDatabaseModal {
  protected readonly dismiss = closeOwnModal<Submission>();
  /** What was written before and could not be sent. */
  readonly draft = input<Submission>({});
  protected readonly form = editedCopy({
    // The blanks come first so that the draft wins: a draft with only the title 'Slow' gives
    // 'Slow' and an empty description. It is a function because a bound input has no value yet
    // while the fields are initialised.
    values: () => ({ title: '', description: '', ...this.draft() }),
    // Two empty fields answer with an empty object rather than with nothing, since the caller
    // takes a missing answer for a cancelled submission.
    save: ({ title, description }) => this.dismiss(title || description ? { title, description } : {}),
  });
  protected readonly leave = guardOwnModal(() => this.form);
}
