/*
 * Draws two circles on top of each other, a full one for the whole and a dashed one for the share,
 * with the figure as text above them. The second has a `pathLength` of 100, so a percentage serves
 * as the length of its dash without knowing the radius: 40 gives "40 100", a dash of 40 and a gap
 * that covers the rest. The drawing is turned by -90 degrees so that the share begins at the top.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** A share as a ring, with its percentage in the middle: `<app-doughnut label="…" [percent]="40" />`. */
@Component({
  selector: 'app-doughnut',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `<svg viewBox="0 0 100 100" aria-hidden="true">
      <circle cx="50" cy="50" r="46" [style.stroke]="rest()" />
      @if (reached() > 0) {
        <circle
          class="reached"
          pathLength="100"
          cx="50"
          cy="50"
          r="46"
          [style.stroke]="color()"
          [style.stroke-dasharray]="reached() + ' 100'"
        />
      }
    </svg>
    <p>
      @if (label()) {
        <span>{{ label() | translate }}</span>
      }
      {{ percent() }}%
    </p>`,
  styles: `
    :host {
      position: relative;
      display: grid;
      place-items: center;
      width: 148px;
      aspect-ratio: 1;
    }
    svg {
      position: absolute;
      inset: 0;
      rotate: -90deg;
    }
    circle {
      fill: none;
      stroke: rgb(221 219 219);
      stroke-width: 7.5;
    }
    .reached {
      transition: stroke-dasharray 0.5s;
    }
    p {
      max-width: 70%;
      margin: 0;
      font-size: 1.5rem;
      font-weight: 700;
      font-variant-numeric: tabular-nums;
      text-align: center;
    }
    span {
      display: block;
      margin-bottom: 4px;
      padding-bottom: 4px;
      border-bottom: 1px solid var(--line);
      color: var(--muted);
      font-size: 0.8125rem;
      font-weight: 600;
    }
  `,
})
export class DoughnutComponent {
  /** Above 100 the ring is full, and the figure tells the truth. */
  readonly percent = input.required<number>();
  /** Stands above the figure, by translation key. */
  readonly label = input('');
  readonly color = input('var(--ion-color-primary)');

  /** The colour of what is missing. */
  readonly rest = input<string | null>(null);

  /**
   * Limits the ring only, the text shows `percent` itself: 130 draws 100, and -5 draws 0. At 0 the
   * second circle is left out altogether.
   */
  protected readonly reached = computed(() => Math.min(Math.max(this.percent(), 0), 100));
}
