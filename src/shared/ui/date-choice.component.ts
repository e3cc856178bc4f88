import { ChangeDetectionStrategy, Component, input, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonDatetime } from '@ionic/angular/ion-datetime';
import { TranslatePipe } from '@ngx-translate/core';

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
  template: `<ion-datetime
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

  protected chosen(value: string | string[] | null | undefined): string {
    return [value].flat()[0] ?? '';
  }
}
