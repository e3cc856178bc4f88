import { ChangeDetectionStrategy, Component, computed, effect, input, signal, untracked } from '@angular/core';

const DURATION = 500;

/** A line that grows to each new fraction. In its middle stands the percentage, or a text that says more. */
@Component({
  selector: 'app-progress-line',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `<svg aria-hidden="true">
      <line x2="100%" y1="50%" y2="50%" stroke="#bbb" stroke-width="20" />
      @if (shown() > 0) {
        <line [attr.x2]="shown() * 100 + '%'" y1="50%" y2="50%" stroke="#0078b9" stroke-width="12" />
      }
    </svg>
    <span>{{ text() ?? percent() + ' %' }}</span>`,
  styles: `
    :host {
      position: relative;
      display: block;
      padding: 0 10px;
    }
    svg {
      display: block;
      width: 100%;
      height: 20px;
      overflow: visible;
    }
    line {
      stroke-linecap: round;
    }
    span {
      position: absolute;
      inset: 0;
      display: grid;
      place-items: center;
      color: #fff;
      font-size: 0.75rem;
      font-weight: 700;
      font-variant-numeric: tabular-nums;
      /* White alone cannot be read on the grey part. */
      -webkit-text-stroke: 3px #46535f;
      paint-order: stroke fill;
    }
  `,
  host: {
    role: 'progressbar',
    'aria-valuemin': '0',
    'aria-valuemax': '100',
    '[attr.aria-valuenow]': 'target()',
    '[attr.aria-valuetext]': 'text()',
  },
})
export class ProgressLineComponent {
  /** From 0 to 1. */
  readonly progress = input.required<number>();
  readonly text = input<string>();

  protected readonly shown = signal(0);
  protected readonly percent = computed(() => Math.round(this.shown() * 100));
  protected readonly target = computed(() => Math.round(this.progress() * 100));

  constructor() {
    effect((onCleanup) => {
      const to = Math.min(Math.max(this.progress(), 0), 1);
      const from = untracked(this.shown);
      let start: number | undefined;
      const step = (now: number) => {
        start ??= now;
        const passed = Math.min((now - start) / DURATION, 1);
        this.shown.set(from + (to - from) * easeInOut(passed));
        if (passed < 1) frame = requestAnimationFrame(step);
      };
      let frame = requestAnimationFrame(step);
      onCleanup(() => cancelAnimationFrame(frame));
    });
  }
}

const easeInOut = (part: number) => (part < 0.5 ? 4 * part ** 3 : 1 - (2 - 2 * part) ** 3 / 2);
