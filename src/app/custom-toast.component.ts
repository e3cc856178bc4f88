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
  styleUrl: './notice.scss',
  styles: `
    .actions {
      display: flex;
      flex-direction: column;
      max-width: 40%;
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

  /** A tap anywhere on the notice closes it, for whoever needs what it covers. */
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
