/*
 * Keeps the list of toasts on screen and renders one component for each. New toasts and the causes
 * that end them arrive as two streams from the toast service, and both subscriptions end with the
 * component. Timers, taps and ended causes all change the same signal.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { CustomToastService, type CustomToast } from '../core/custom-toast.service';
import { CustomToastComponent } from './custom-toast.component';

/**
 * Short notices over everything else, the newest below. Each one goes by itself, unless it stays until it is tapped. The
 * same text again takes the place of the old one.
 */
@Component({
  selector: 'app-toast-container',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CustomToastComponent],
  template: `@for (toast of toasts(); track toast) {
    <app-custom-toast
      [message]="toast.message"
      [color]="toast.color"
      [buttons]="toast.buttons ?? []"
      [showDefaultButton]="toast.showDefaultButton"
      (closeToast)="remove(toast)"
    />
  }`,
  styles: `
    :host {
      display: contents;
    }
  `,
  host: { role: 'status' },
})
export class ToastContainerComponent {
  protected readonly toasts = signal<CustomToast[]>([]);

  constructor() {
    const { activeToasts$, ended$ } = inject(CustomToastService);
    activeToasts$.pipe(takeUntilDestroyed()).subscribe((toast) => {
      this.toasts.update((toasts) => {
        const place = toasts.findIndex(({ message }) => message === toast.message);
        return place < 0 ? [...toasts, toast] : toasts.with(place, toast);
      });
      // The timer holds this very object. If the same text has come again meanwhile, the list has
      // another object in its place and the old timer removes nothing, so the newer one stands for
      // its full duration.
      if (!toast.stays) setTimeout(() => this.remove(toast), toast.duration);
    });
    ended$.pipe(takeUntilDestroyed()).subscribe((cause) => {
      // A cause matches the key or the place, so one cause can end several toasts.
      this.toasts.update((toasts) => toasts.filter(({ key, place }) => key !== cause && place !== cause));
    });
  }

  protected remove(toast: CustomToast): void {
    this.toasts.update((toasts) => toasts.filter((other) => other !== toast));
  }
}
