import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { ErrorNoticesComponent } from './error-notices.component';
import { barsInReach, lowestFreePlace } from './lowest-free-place';
import { ToastContainerComponent } from './toast-container.component';

/** Milliseconds. The bars come and go with pages, windows, editing and the keyboard: to look is cheaper than to follow. */
const LOOK_AGAIN = 200;

/**
 * All notices, over everything else. Those `aside` stand at the bottom, where they cover no bar with buttons: what is
 * needed next stands there or at the top, such as Edit and Back. The content below them can be scrolled further up.
 */
@Component({
  selector: 'app-notices',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ErrorNoticesComponent, ToastContainerComponent],
  template: `<div #stack>
    <app-error-notices />
    <app-toast-container />
  </div>`,
  styles: `
    /* Of too many the newest are in sight, and the others can be scrolled to. */
    :host {
      position: absolute;
      inset: 0 0 auto;
      z-index: 60000;
      display: flex;
      flex-direction: column-reverse;
      box-sizing: border-box;
      max-height: 40%;
      padding: calc(8px + var(--ion-safe-area-top, 0px)) 12px 8px;
      overflow-y: auto;
      pointer-events: none;
    }
    :host(.aside) {
      --notice-from: 100%;
      top: auto;
      padding-top: 16px;
    }
    div {
      display: grid;
      gap: 8px;
      justify-items: center;
    }
  `,
  host: { '[class.aside]': 'aside()' },
})
export class NoticesComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly stack = viewChild.required<ElementRef<HTMLElement>>('stack');
  readonly aside = input(false);

  constructor() {
    let timer: ReturnType<typeof setInterval>;
    const place = ([{ contentRect }]: ResizeObserverEntry[]) => {
      clearInterval(timer);
      this.place();
      if (contentRect.height) timer = setInterval(() => this.place(), LOOK_AGAIN);
    };
    afterNextRender(() => new ResizeObserver(place).observe(this.stack().nativeElement));
  }

  private place(): void {
    const { host } = this;
    const { clientHeight: screen } = document.documentElement;
    const bars = barsInReach(document).map((bar) => bar.getBoundingClientRect());
    const end = lowestFreePlace(host.offsetHeight, screen, bars.filter(({ height }) => height)); // prettier-ignore
    host.style.bottom = this.aside() ? `max(${screen - end}px, var(--ion-safe-area-bottom, 0px))` : '';
    const covered = this.aside() ? this.stack().nativeElement.offsetHeight : 0;
    document.documentElement.style.setProperty('--covered', `${covered}px`);
  }
}
