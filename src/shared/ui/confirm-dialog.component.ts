import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';

/** Texts are shown as they stand, with their line breaks; what is to be bold is marked here, never in the text. */
export type DialogText = string | (string | { bold: string })[];

/** All texts are translated already. */
export interface Confirmation {
  title: string;
  message: DialogText;
  additionalMessage?: DialogText;
  buttons: { no: string; yes: string };
  /** What is confirmed deletes something. */
  destructive?: boolean;
}

@Component({
  selector: 'app-confirm-dialog',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton],
  template: `<h2>{{ question().title }}</h2>
    @for (paragraph of paragraphs(); track $index) {
      <p>
        @for (part of paragraph; track $index) {
          <span [class.bold]="part.bold">{{ part.text }}</span>
        }
      </p>
    }
    <div class="buttons">
      <ion-button fill="clear" (click)="answered()(false)">{{ question().buttons.no }}</ion-button>
      <ion-button [class.destructive]="question().destructive" (click)="answered()(true)">
        {{ question().buttons.yes }}
      </ion-button>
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
      white-space: pre-line;
      overflow-wrap: anywhere;
    }
    .bold {
      color: var(--ion-text-color);
      font-weight: 650;
    }
    .destructive {
      --background: var(--bad);
      --background-activated: #8f281d;
    }
  `,
})
export class ConfirmDialogComponent {
  readonly question = input.required<Confirmation>();
  readonly answered = input.required<(yes: boolean) => void>();

  protected readonly paragraphs = computed(() => {
    const { message, additionalMessage } = this.question();
    return [message, additionalMessage ?? []]
      .map((text) => [text].flat().map(partOf))
      .filter((parts) => parts.some(({ text }) => text));
  });
}

const partOf = (part: string | { bold: string }) =>
  typeof part === 'string' ? { text: part, bold: false } : { text: part.bold, bold: true };
