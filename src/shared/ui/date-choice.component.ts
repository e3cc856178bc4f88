import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  input,
  linkedSignal,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import { TranslatePipe } from '@ngx-translate/core';
import { formatWallTime } from '../pipes/wall-time';

/** All times are what the user's clock shows, without an offset: the wheels know no zones. */
export interface DateChoice {
  value: string;
  min?: string;
  max?: string;
  presentation: 'date' | 'date-time';
  disabled: boolean;
  isClearable: boolean;
  /** Language tag of the names of months. */
  language: string;
  /** With the chosen time, with an empty text to clear, or with nothing. */
  close(value?: string): void;
}

/** The dialog of a date picker. */
@Component({
  selector: 'app-date-choice',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, IonDatetime, TranslatePipe],
  template: `<output>{{ inWords() }}</output>
    <ion-datetime
      #wheels
      size="cover"
      hourCycle="h23"
      [preferWheel]="true"
      [locale]="choice().language + '-u-ca-gregory'"
      [presentation]="choice().presentation"
      [disabled]="choice().disabled"
      [min]="choice().min"
      [max]="choice().max"
      [value]="choice().value"
      (ionChange)="selected.set(chosen($event.detail.value))"
    />
    <div class="buttons">
      <ion-button fill="clear" (click)="choice().close()">{{ 'buttons.cancel' | translate }}</ion-button>
      @if (choice().isClearable) {
        <ion-button fill="clear" (click)="choice().close('')">{{ 'buttons.clear' | translate }}</ion-button>
      }
      <ion-button [disabled]="!selected()" (click)="choice().close(selected())">
        {{ 'buttons.select' | translate }}
      </ion-button>
    </div>`,
  styles: `
    :host {
      padding: 12px 16px 16px;
    }
    /* The wheels alone do not show the year beside a time. */
    output {
      display: block;
      min-height: 1.5rem;
      margin: 4px 4px 8px;
      font-size: 1.0625rem;
      font-weight: 650;
      text-align: center;
    }
    ion-datetime {
      --background: var(--card);
      --wheel-fade-background-rgb: 255, 255, 255;
      --wheel-highlight-background: var(--open-soft);
    }
  `,
})
export class DateChoiceComponent {
  readonly choice = input.required<DateChoice>();
  protected readonly selected = linkedSignal(() => this.choice().value);
  protected readonly inWords = computed(() =>
    formatWallTime(this.selected(), this.choice().presentation === 'date' ? 'ddd, LL' : 'ddd, LL, HH:mm'),
  );

  private readonly wheels = viewChild.required<string, ElementRef<HTMLElement>>('wheels', { read: ElementRef });

  constructor() {
    afterNextRender(() => {
      const datetime = this.wheels().nativeElement.shadowRoot!;
      const fitting = fittingText();
      const correct = () => {
        this.nameWheels(datetime);
        for (const { shadowRoot } of datetime.querySelectorAll('ion-picker-column-option')) {
          const sheets = shadowRoot!.adoptedStyleSheets;
          if (!sheets.includes(fitting)) sheets.push(fitting);
        }
      };
      // They are drawn a moment later.
      new MutationObserver(correct).observe(datetime, { childList: true, subtree: true });
      correct();
    });
  }

  /** The UI kit names them in English: "Select a month". */
  private nameWheels(datetime: ShadowRoot): void {
    const names = new Intl.DisplayNames(this.choice().language, { type: 'dateTimeField' });
    for (const wheel of datetime.querySelectorAll('ion-picker-column')) {
      const [, part] = /^Select an? (\w+)$/.exec(wheel.getAttribute('aria-label') ?? '') ?? [];
      if (part) wheel.setAttribute('aria-label', names.of(part === 'date' ? 'day' : part) ?? part);
    }
  }

  protected chosen(value: string | string[] | null | undefined): string {
    return [value].flat()[0] ?? '';
  }
}

/**
 * Android enlarges all text behind the back of the styles. In the wheels it would be cut: their rows have a fixed height,
 * and at their usual size three wheels fill a small phone.
 */
function fittingText(): CSSStyleSheet {
  const letter = document.createElement('span');
  letter.textContent = '0';
  letter.style.cssText = 'position: absolute; font-size: 100px; line-height: 1';
  document.body.append(letter);
  const enlarged = letter.offsetHeight / 100;
  letter.remove();
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(`div.picker-column-option-button {
    font-size: ${22 / enlarged}px;
    line-height: ${34 / enlarged}px;
  }`);
  return sheet;
}
