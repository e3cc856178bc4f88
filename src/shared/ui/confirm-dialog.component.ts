import { ChangeDetectionStrategy, Component, computed, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { keepInput } from '../pages/kept-input';
import { FieldComponent } from './field.component';

/** Texts are shown as they stand, with their line breaks; what is to be bold is marked here, never in the text. */
export type DialogText = string | (string | { bold: string })[];

/** All texts are translated already. */
export interface Confirmation {
  title: string;
  message: DialogText;
  additionalMessage?: DialogText;
  /** What the user may have forgotten: each stands in a line of its own above the message. */
  warnings?: string[];
  buttons: { no: string; yes: string };
  /** What is confirmed deletes something. */
  destructive?: boolean;
  /** A text is asked for, too. It comes back when the system has ended the app, if it is `keptFor` something. */
  input?: { label: string; rows?: number; required?: boolean; keptFor?: string };
}

/** The user said yes, and typed this. */
export interface Answer {
  text: string;
}

@Component({
  selector: 'app-confirm-dialog',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FieldComponent, IonButton, IonInput, IonTextarea],
  template: `<h2>{{ question().title }}</h2>
    @for (warning of question().warnings; track warning) {
      <p class="warning">{{ warning }}</p>
    }
    @for (paragraph of paragraphs(); track $index) {
      <p>
        @for (part of paragraph; track $index) {
          <span [class.bold]="part.bold">{{ part.text }}</span>
        }
      </p>
    }
    @if (question().input; as input) {
      <app-field [label]="input.label" [required]="!!input.required">
        @if (input.rows) {
          <ion-textarea
            autocapitalize="sentences"
            [rows]="input.rows"
            [value]="text()"
            (ionInput)="type($event.detail.value)"
          />
        } @else {
          <ion-input [value]="text()" (ionInput)="type($event.detail.value)" (keydown.enter)="confirm()" />
        }
      </app-field>
    }
    <div class="buttons">
      <ion-button fill="clear" (click)="answered()()">{{ question().buttons.no }}</ion-button>
      <ion-button [class.destructive]="question().destructive" [disabled]="isMissing()" (click)="confirm()">
        {{ question().buttons.yes }}
      </ion-button>
    </div>`,
  styles: `
    :host {
      padding: 22px 20px 0;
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
    .warning {
      color: var(--wait);
    }
    app-field {
      margin: 14px 0 16px;
    }
    /* In sight also below a text that scrolls. */
    .buttons {
      position: sticky;
      bottom: 0;
      margin-top: 8px;
      padding: 8px 0 16px;
      background: var(--card);
    }
    .bold {
      color: var(--ion-text-color);
      font-weight: 650;
    }
    .destructive {
      --background: var(--bad);
      --background-activated: #8f281d;
      --background-focused: #8f281d;
      --background-focused-opacity: 1;
      --background-hover: #8f281d;
    }
  `,
})
export class ConfirmDialogComponent {
  readonly question = input.required<Confirmation>();
  /** Called without an answer when the user says no. */
  readonly answered = input.required<(answer?: Answer) => void>();
  /** Hears every change of the text. */
  readonly typed = input<(text: string) => void>();

  protected readonly text = signal('');
  protected readonly isMissing = computed(() => !!this.question().input?.required && !this.text().trim());

  protected readonly paragraphs = computed(() => {
    const { message, additionalMessage } = this.question();
    return [message, additionalMessage ?? []]
      .map((text) => [text].flat().map(partOf))
      .filter((parts) => parts.some(({ text }) => text));
  });

  constructor() {
    keepInput({
      name: () => this.question().input?.keptFor,
      isChanged: () => !!this.text(),
      typed: this.text,
      isReady: () => true,
      restore: (text) => this.type(text),
    });
  }

  protected type(text: string | null | undefined): void {
    this.text.set(text ?? '');
    this.typed()?.(this.text());
  }

  protected confirm(): void {
    if (!this.isMissing()) this.answered()({ text: this.text() });
  }
}

const partOf = (part: string | { bold: string }) =>
  typeof part === 'string' ? { text: part, bold: false } : { text: part.bold, bold: true };
