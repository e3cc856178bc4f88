import { ChangeDetectionStrategy, Component, input, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';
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
  template: `<app-modal title="settings.labels.confirmSubmission" (closed)="dismiss()">
    <app-card>
      <app-field label="settings.labels.title">
        <ion-input
          [placeholder]="'settings.labels.optional' | translate"
          [value]="title()"
          (ionInput)="title.set($event.detail.value ?? '')"
        />
      </app-field>
      <app-field label="settings.labels.description">
        <ion-textarea
          [placeholder]="'settings.labels.optional' | translate"
          [rows]="5"
          [value]="description()"
          (ionInput)="description.set($event.detail.value ?? '')"
        />
      </app-field>
    </app-card>
    <ion-button slot="footer" expand="block" (click)="submitDataset()">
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
  protected readonly title = linkedSignal(() => this.draft().title ?? '');
  protected readonly description = linkedSignal(() => this.draft().description ?? '');

  protected submitDataset(): void {
    const [title, description] = [this.title(), this.description()];
    this.dismiss(title || description ? { title, description } : {});
  }
}
