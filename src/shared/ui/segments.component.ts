/*
 * Shows a list of choices as an Ionic segment and keeps the picked value in a two-way model. The
 * parent hands in the list and the current value; a change in the segment reaches `choose`, which
 * looks the reported value up in the list and only then writes the model, so that a tap cannot put
 * a value there that the list does not hold at that moment.
 */
import { ChangeDetectionStrategy, Component, input, model } from '@angular/core';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { TranslatePipe } from '@ngx-translate/core';

export interface Segment<Value extends string | number = string | number> {
  value: Value;
  /** A translation key. */
  label: string;
  /** Stands in brackets behind the label. */
  note?: string | number;
}

/** One of several views: `<app-segments [segments]="MODES" [(value)]="mode" />`. Many of them scroll on a phone. */
@Component({
  selector: 'app-segments',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonLabel, IonSegment, IonSegmentButton, TranslatePipe],
  template: `<ion-segment
    scrollable
    [class.few]="segments().length < 4"
    [value]="value()"
    (ionChange)="choose($event.detail.value)"
  >
    @for (segment of segments(); track segment.value) {
      <ion-segment-button [value]="segment.value">
        <ion-label
          >{{ segment.label | translate }}
          @if (segment.note !== undefined) {
            ({{ segment.note }})
          }
        </ion-label>
      </ion-segment-button>
    }
  </ion-segment>`,
  styles: `
    :host {
      display: block;
      min-width: 0;
    }
    :host(:not([slot])) {
      margin-bottom: 16px;
    }
    /* Two or three stand side by side on the narrowest phone, also in languages with long words. */
    .few {
      --gap: 6px;
    }
    ion-segment {
      --background: #e3e9ee;
      border-radius: 10px;
    }
    ion-segment-button {
      --color: var(--minor);
      --color-checked: var(--ion-text-color);
      --indicator-color: var(--card);
      --border-radius: 8px;
      --padding-start: var(--gap, 14px);
      --padding-end: var(--gap, 14px);
      min-height: 44px;
      font-size: 0.9375rem;
      font-weight: 600;
    }
    /* The UI kit gives it a fixed one, which cuts large text. */
    ion-label {
      line-height: 1.4;
    }
  `,
})
export class SegmentsComponent<Value extends string | number> {
  /**
   * The template tracks by `value`, so the values have to differ from each other.
   */
  readonly segments = input.required<readonly Segment<Value>[]>();
  readonly value = model.required<Value>();

  protected choose(value: string | number | undefined): void {
    // The event's value is typed wider than `Value` and may be undefined. Looking it up gives the
    // typed value back and drops the rest. The comparison is strict: with the values 1 and 2, an
    // event with '2' finds nothing and the model stays as it was.
    const chosen = this.segments().find((segment) => segment.value === value);
    if (chosen) this.value.set(chosen.value);
  }
}
