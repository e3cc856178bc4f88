/*
 * Shows a notice with a title, a message and optional points, and a button that closes it. The
 * notice arrives as a function, which the template calls while rendering. Signals read in that
 * function are therefore tracked, and the text changes while the dialog is open, for instance from
 * generating to waiting when the network goes.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOwnModal } from '../../../shared/pickers/own-modal';

/**
 * Title and message are translated, whereas the points are printed as they come. Points are
 * tracked by position, so equal ones may occur. Without points nothing is drawn below the message.
 */
export interface ReportNotice {
  /** Translation keys. */
  title: string;
  message: string;
  /** In the words of the generator. */
  points?: { heading?: string; text?: string }[];
}

/** What there is to say about a report that is being made or was made. */
@Component({
  selector: 'dialog-report-notice',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, TranslatePipe],
  template: `@let shown = notice()();
    <h2>{{ shown.title | translate }}</h2>
    <p>{{ shown.message | translate }}</p>
    @for (point of shown.points; track $index) {
      <p class="point">
        @if (point.heading) {
          <strong>{{ point.heading }}</strong>
        }
        {{ point.text }}
      </p>
    }
    <div class="buttons">
      <ion-button fill="clear" (click)="close()">{{ 'buttons.close' | translate }}</ion-button>
    </div>`,
  styles: `
    :host {
      padding: 22px 22px 16px;
    }
    h2 {
      margin: 0 0 8px;
      font-size: 1.125rem;
      font-weight: 650;
    }
    p {
      margin: 0 0 8px;
      color: var(--minor);
      font-size: 0.96875rem;
      line-height: 1.45;
      overflow-wrap: anywhere;
    }
    .point {
      padding-inline-start: 12px;
      border-inline-start: 3px solid var(--line);
    }
    strong {
      display: block;
      color: var(--ion-text-color);
      font-weight: 650;
    }
  `,
})
export class ReportNoticeDialog {
  /** Followed like a signal. */
  readonly notice = input.required<() => ReportNotice>();
  readonly close = closeOwnModal();
}
