/*
 * Draws the text of one scheme as a row of buttons, one for each year from the first to the last.
 * The component keeps no state: scheme and years come in as inputs, and a tap goes out as the
 * place of its cell, which the parent turns into a year or an edit. The mark is put into a data
 * attribute, by which the styles choose the colours.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { SpecificationSurface } from '../../../database/entities/specifications/specification-surface';
import type { SchemeYears } from './changed-scheme';

/** One scheme, a cell for each year. There are thousands on the screen, so they are bare buttons. */
@Component({
  selector: 'app-scheme-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `@for (cell of cells(); track $index) {
      <button type="button" [attr.data-mark]="cell.value" [disabled]="!editable()" (click)="tapped.emit($index)">
        <small>{{ cell.year }}</small> <span>{{ cell.value?.trim() || '–' }}</span>
      </button>
    } @empty {
      <p>{{ 'maintenanceScheme.message.info.noMaintenanceScheme' | translate }}</p>
    }`,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(12, minmax(0, 1fr));
      gap: 6px;
    }
    p {
      grid-column: 1 / -1;
      margin: 0;
      color: var(--muted);
    }
    button {
      min-height: 48px;
      padding: 4px 0;
      border: 1px solid var(--control-line);
      border-radius: 8px;
      background: #fff;
      color: var(--muted);
      font: inherit;
      font-size: 0.9375rem;
      font-weight: 600;
      line-height: 1.25;
      text-align: center;
    }
    button:disabled {
      border-color: var(--line);
    }
    small {
      display: block;
      color: var(--muted);
      font-size: 0.75rem;
      font-weight: 400;
    }
    [data-mark='A'] {
      background: var(--good-soft);
      color: var(--good);
    }
    [data-mark='C'] {
      background: var(--wait-soft);
      color: var(--wait);
    }
    [data-mark='H'] {
      background: var(--bad-soft);
      color: var(--bad);
    }
    [data-mark='I/M'] {
      background: var(--open-soft);
      color: var(--open);
    }
    [data-mark]:not([data-mark=' ']) small {
      color: inherit;
    }
    @media (max-width: 767px) {
      :host {
        grid-template-columns: repeat(4, minmax(0, 1fr));
      }
    }
  `,
})
export class SchemeRowComponent {
  readonly scheme = input.required<string | null>();
  readonly years = input.required<SchemeYears>();
  /**
   * Off unless the parent sets it; the buttons are then disabled and `tapped` does not fire.
   */
  readonly editable = input(false);
  /** With the place of the year after the first one. */
  readonly tapped = output<number>();

  /**
   * Computed anew when the scheme or the years change, so a pending edit shows up as soon as the
   * parent passes the new text.
   */
  protected readonly cells = computed(() => {
    const { start, count } = this.years();
    // One more than `count`, since the first year comes on top: 2024 with 20 gives 21 cells, up to
    // 2044.
    const years = Array.from({ length: count + 1 }, (_, place) => start + place);
    // The template emits the index of a cell as its place. The cells therefore have to keep the
    // order of `years` without gaps, or a mark would land in the wrong year.
    return new SpecificationSurface().maintenanceSchemeToObject(this.scheme(), years);
  });
}
