/*
 * Lays out names and values as a description list in two columns, with a line above each row but
 * the first.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

export interface Figure {
  /** A translation key. */
  label: string;
  /**
   * Shown as it stands, neither translated nor formatted, so the caller rounds it and adds units.
   */
  value: string | number;
}

/** Figures below each other, each beside its name. */
@Component({
  selector: 'app-figures',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `<dl>
    @for (figure of figures(); track figure.label) {
      <dt>{{ figure.label | translate }}</dt>
      <dd>{{ figure.value }}</dd>
    }
  </dl>`,
  styles: `
    dl {
      display: grid;
      grid-template-columns: 1fr auto;
      font-size: 0.9375rem;
      margin: 0;
      font-variant-numeric: tabular-nums;
    }
    dt,
    dd {
      margin: 0;
      padding: 9px 0;
    }
    dt {
      padding-inline-end: 12px;
      color: var(--minor);
    }
    dd {
      font-weight: 650;
      text-align: end;
    }
    dd ~ * {
      border-top: 1px solid var(--line);
    }
  `,
})
export class FiguresComponent {
  /**
   * Rows are tracked by label, so labels should differ within a list. Pass a new array for a
   * change: one altered in place does not notify the input.
   */
  readonly figures = input.required<readonly Figure[]>();
}
