import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { CustomToastButton } from '../core/custom-toast.service';

@Component({
  selector: 'app-custom-toast',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `<span class="message">{{ message() }}</span>
    <span class="actions">
      @for (button of shownButtons(); track button) {
        <button type="button" (click)="callButtonFunction(button)">{{ button.label | translate }}</button>
      }
    </span>`,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 12px;
      box-sizing: border-box;
      width: 100%;
      max-width: 460px;
      padding-inline-end: 8px;
      border-radius: var(--radius);
      background: var(--good);
      box-shadow: 0 6px 24px rgb(16 32 48 / 24%);
      color: #fff;
      font-size: 0.9375rem;
      line-height: 1.35;
      pointer-events: auto;
      animation:
        drop 0.35s ease-out,
        land 0.5s;
    }
    .message {
      flex: 1;
      padding: 14px 0 14px 16px;
      overflow-wrap: anywhere;
    }
    .actions {
      display: flex;
      flex-direction: column;
      max-width: 40%;
    }
    button {
      min-width: 44px;
      min-height: 44px;
      padding: 0 10px;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      font-weight: 650;
      text-align: end;
    }
    /* The second half of a double tap must not remove what has just come. */
    @keyframes land {
      from,
      to {
        pointer-events: none;
      }
    }
    @keyframes drop {
      from {
        opacity: 0;
        transform: translateY(var(--notice-from, -100%));
      }
    }
    @media (prefers-reduced-motion: reduce) {
      :host {
        animation: land 0.5s;
      }
    }
  `,
  host: { '[style.background]': 'background()', '(click)': 'closeByTap($event)' },
})
export class CustomToastComponent {
  readonly message = input('');
  readonly color = input('success');
  readonly buttons = input<CustomToastButton[]>([]);
  readonly showDefaultButton = input(true);
  readonly closeToast = output<boolean>();

  protected readonly background = computed(() => BACKGROUNDS[this.color()] ?? BACKGROUNDS['success']);
  protected readonly shownButtons = computed(() => {
    const ok = { label: 'buttons.ok', onClickFunction: () => undefined };
    return this.showDefaultButton() ? [ok, ...this.buttons()] : this.buttons();
  });

  /** Whoever needs what lies below taps the notice away, wherever it is hit. */
  protected closeByTap({ target }: Event): void {
    if (this.showDefaultButton() && !(target as Element).closest('button')) this.close();
  }

  close(flag = true): void {
    this.closeToast.emit(flag);
  }

  protected async callButtonFunction(button: CustomToastButton): Promise<void> {
    await button.onClickFunction();
    this.close();
  }
}

/** Darker than the theme's colours of these names: white text must stay readable on them. */
const BACKGROUNDS: Record<string, string> = {
  success: '#1c7c44',
  warning: '#8a6100',
  danger: '#c0392b',
  critical: '#9c2b20',
};
