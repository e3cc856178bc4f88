/*
 * Draws the same cloud twice, once as a filled shape cut off according to the progress and once as
 * a full outline, with a steadily turning arrow on top.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';

/** A cloud that fills from below as the synchronisation proceeds. */
@Component({
  selector: 'app-sync-running-icon',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `<svg viewBox="0 0 512 512" aria-hidden="true">
    <path [attr.d]="cloud" class="fill" [style.clip-path]="clip()" />
    <path [attr.d]="cloud" class="line" />
    <g class="arrow">
      <path d="M322 262a68 68 0 1 0 4 48" class="line" />
      <path d="M330 214v54h-54" class="line" />
    </g>
  </svg>`,
  styles: `
    :host {
      display: inline-flex;
      width: 26px;
      height: 26px;
    }
    .line {
      fill: none;
      stroke: #fff;
      stroke-width: 32;
      stroke-linecap: round;
      stroke-linejoin: round;
    }
    .fill {
      fill: rgb(255 255 255 / 45%);
      transition: clip-path 0.3s;
    }
    .arrow {
      transform-origin: 260px 286px;
      animation: turn 1s linear infinite;
    }
    @keyframes turn {
      to {
        transform: rotate(360deg);
      }
    }
  `,
})
export class SyncRunningIconComponent {
  /** From 0 to 1. */
  readonly progress = input.required<number>();
  /**
   * Cuts the fill from the top, so what remains grows from below: 0 hides all of it with 100%,
   * 0.25 gives "inset(75% 0 0)", and 1 shows it whole. The percentage is rounded to a whole
   * number.
   */
  protected readonly clip = computed(() => `inset(${(100 - 100 * this.progress()).toFixed(0)}% 0 0)`);
  /**
   * Shared by both paths, so that fill and outline cannot drift apart.
   */
  protected readonly cloud =
    'M400 240c-8.89-89.54-71-144-144-144-69 0-113.44 48.2-128 96-60 6-112 43.59-112 112 0 66 54 112 120 112h260c55 0 100-27.44 100-88 0-59.82-53-85.76-96-88Z';
}
