import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { alertCircleOutline, cloudOfflineOutline, fileTrayOutline, searchOutline } from 'ionicons/icons';
import { emptyText } from '../lists/empty-text';

export type ListState = 'loading' | 'empty' | 'no-match' | 'failed' | 'offline' | 'ready';

const LOOKS: Record<Exclude<ListState, 'loading' | 'ready'>, { text: string; icon: string }> = {
  empty: { text: 'lists.empty', icon: 'file-tray-outline' },
  'no-match': { text: 'lists.noMatch', icon: 'search-outline' },
  failed: { text: 'lists.failed', icon: 'alert-circle-outline' },
  offline: { text: 'lists.offline', icon: 'cloud-offline-outline' },
};

/**
 * What stands in place of rows, and nothing once they are ready. `text` says more than the general text of the state, by translation key.
 * A button in the element is the first step that an empty list offers.
 */
@Component({
  selector: 'app-list-state',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, IonIcon, TranslatePipe],
  template: `@if (look(); as look) {
      <div class="message" [attr.role]="state() === 'failed' ? 'alert' : 'status'">
        <ion-icon [name]="look.icon" aria-hidden="true" />
        <p>{{ text() || (state() === 'no-match' ? noMatch() : look.text) | translate }}</p>
      </div>
      @if (state() === 'failed') {
        <ion-button fill="outline" (click)="retry.emit()">{{ 'buttons.retry' | translate }}</ion-button>
      }
      @if (state() === 'empty') {
        <ng-content />
      }
    } @else if (state() === 'loading') {
      <div class="skeleton" role="status">
        <span class="spoken">{{ 'message.info.loading' | translate }}</span>
        @for (row of rows; track row) {
          <div><i></i><i></i></div>
        }
      </div>
    }`,
  styleUrl: './list-state.component.scss',
  host: { '[class.loading]': "state() === 'loading'", '[hidden]': "state() === 'ready'" },
})
export class ListStateComponent {
  readonly state = input.required<ListState>();
  readonly text = input('');
  readonly retry = output<void>();

  protected readonly noMatch = emptyText(() => LOOKS['no-match'].text);
  protected readonly rows = [1, 2, 3, 4, 5, 6];
  protected readonly look = computed(() => {
    const state = this.state();
    return state === 'loading' || state === 'ready' ? undefined : LOOKS[state];
  });

  constructor() {
    addIcons({ alertCircleOutline, cloudOfflineOutline, fileTrayOutline, searchOutline });
  }
}
