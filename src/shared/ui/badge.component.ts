/*
 * Draws the text placed inside it as a pill. The tone is written to an attribute of the host, and
 * the styles choose the colours by that attribute.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/**
 * A new tone needs its own colour rule below, or it looks like `open`.
 */
export type BadgeTone = 'good' | 'wait' | 'open' | 'bad';

/** A status as a pill. Its text says what the colour says. */
@Component({
  selector: 'app-badge',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `<ng-content />`,
  styles: `
    :host {
      display: inline-block;
      justify-self: start;
      padding: 3px 10px;
      border-radius: 999px;
      background: var(--open-soft);
      color: var(--open);
      font-size: 0.78125rem;
      font-weight: 600;
      line-height: 1.25;
      /* Never within a word. */
      overflow-wrap: normal;
    }
    :host([data-tone='good']) {
      background: var(--good-soft);
      color: var(--good);
    }
    :host([data-tone='wait']) {
      background: var(--wait-soft);
      color: var(--wait);
    }
    :host([data-tone='bad']) {
      background: var(--bad-soft);
      color: var(--bad);
    }
  `,
  host: { '[attr.data-tone]': 'tone()' },
})
export class BadgeComponent {
  /**
   * `open` has no rule of its own: its colours are the basic ones of the host.
   */
  readonly tone = input<BadgeTone>('open');
}
