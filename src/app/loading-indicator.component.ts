import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { NoticesService } from '../core/notices.service';

/** The newest of the open indicators. It holds back taps at once, but is only seen when the work takes a while. */
@Component({
  selector: 'app-loading-indicator',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonSpinner, TranslatePipe],
  template: `@if (indicator(); as indicator) {
    <div class="catcher">
      <div class="box" role="status">
        <ion-spinner />
        <span>{{ indicator.message | translate }}</span>
      </div>
    </div>
  }`,
  styles: `
    .catcher {
      position: absolute;
      inset: 0;
      z-index: 40000;
      display: grid;
      place-items: center;
      padding: 24px;
    }
    .box {
      display: flex;
      align-items: center;
      gap: 14px;
      max-width: 360px;
      padding: 18px 22px;
      border-radius: var(--radius);
      background: #fff;
      box-shadow: 0 8px 32px rgb(16 32 48 / 22%);
      font-size: 0.9375rem;
      animation: appear 0.15s 0.2s both;
    }
    ion-spinner {
      flex: none;
      color: var(--ion-color-primary);
    }
    @keyframes appear {
      from {
        opacity: 0;
      }
    }
  `,
})
export class LoadingIndicatorComponent {
  private readonly notices = inject(NoticesService);
  protected readonly indicator = computed(() => this.notices.loading().at(-1));
}
