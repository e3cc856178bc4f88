/*
 * Draws the phases as a row of arrow-shaped buttons and emits the one tapped. The phaseId input is
 * turned into a position: buttons before it count as passed, the one at it as the current step. A
 * tap does not move the bar by itself; that happens when the parent hands in a new phaseId. After
 * rendering, the bar scrolls the current phase to its middle.
 */
import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  input,
  output,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { PHASES, type Phase } from './phases';

/** The way of an opportunity, from left to right. A tap on a phase enters it. Where it does not fit it scrolls. */
@Component({
  selector: 'app-phase-bar',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `<div #bar role="group" [attr.aria-label]="'opportunities.form.phase' | translate">
    @for (phase of phases; track phase.id) {
      <button
        type="button"
        [class.passed]="$index < place()"
        [attr.aria-current]="$index === place() ? 'step' : null"
        [disabled]="disabled()"
        (click)="entered.emit(phase)"
      >
        {{ phase.label | translate }}
      </button>
    }
  </div>`,
  styles: `
    div {
      --arrow: 12px;
      position: relative;
      display: flex;
      overflow-x: auto;
      border-radius: 10px;
      scrollbar-width: none;
    }
    button {
      flex: 1 0 auto;
      min-height: 44px;
      margin-inline-start: calc(2px - var(--arrow));
      padding: 0 14px 0 calc(14px + var(--arrow));
      border: 0;
      background: var(--card);
      color: var(--minor);
      font: inherit;
      font-size: 0.875rem;
      font-weight: 600;
      clip-path: polygon(
        0 0,
        calc(100% - var(--arrow)) 0,
        100% 50%,
        calc(100% - var(--arrow)) 100%,
        0 100%,
        var(--arrow) 50%
      );
    }
    button:first-child {
      margin-inline-start: 0;
      padding-inline-start: 16px;
      clip-path: polygon(0 0, calc(100% - var(--arrow)) 0, 100% 50%, calc(100% - var(--arrow)) 100%, 0 100%);
    }
    button:last-child {
      clip-path: polygon(0 0, 100% 0, 100% 100%, 0 100%, var(--arrow) 50%);
    }
    button:active {
      background: var(--pressed);
    }
    .passed {
      background: #d5e8f3;
      color: #00507c;
    }
    [aria-current] {
      background: var(--ion-color-primary);
      color: #fff;
    }
    /* An outline would be cut off with the corners. */
    button:focus-visible {
      outline: 0;
      text-decoration: underline;
      text-underline-offset: 4px;
    }
  `,
})
export class PhaseBarComponent {
  readonly phaseId = input<number | null>();
  readonly disabled = input(false);
  readonly entered = output<Phase>();

  private readonly bar = viewChild.required<ElementRef<HTMLElement>>('bar');
  protected readonly phases = PHASES;
  /**
   * For no phase or an unknown one this is -1, so no button is marked as passed or current.
   */
  protected readonly place = computed(() => PHASES.findIndex(({ id }) => id === this.phaseId()));

  constructor() {
    // Measuring needs the rendered buttons, hence an effect after rendering. It runs again when
    // the position changes, and the cleanup first disconnects the observer that still holds the
    // former button.
    afterRenderEffect((onCleanup) => {
      const bar = this.bar().nativeElement;
      // The buttons are the only children of the bar and stand in the order of PHASES, so the
      // position is also the child index. At -1 there is no child, and nothing scrolls.
      const current = bar.children[this.place()] as HTMLElement | undefined;
      // At first, and when the device is turned.
      const observer = new ResizeObserver(() => {
        // With a bar 300 wide and a button 100 wide at 400, this gives 400 - (300 - 100) / 2 =
        // 300, so the button has 100 free on either side. The browser limits values beyond either
        // end.
        if (current) bar.scrollLeft = current.offsetLeft - (bar.clientWidth - current.offsetWidth) / 2;
      });
      observer.observe(bar);
      onCleanup(() => observer.disconnect());
    });
  }
}
