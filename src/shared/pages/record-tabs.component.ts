import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { TranslatePipe } from '@ngx-translate/core';

export interface RecordTab {
  /** Below the address of the record; empty for the first tab. */
  path: string;
  /** A translation key. */
  title: string;
  /** The drawing itself, as `ionicons/icons` has it. */
  icon: string;
}

/**
 * The tabs of a record, each a child route of the screen that holds them, which is all that this screen shows. The
 * address says which one is lit. Going back leaves the record in one step; from a page below a tab it returns to the tab.
 */
@Component({
  selector: 'app-record-tabs',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonIcon, IonRouterOutlet, RouterLink, RouterLinkActive, TranslatePipe],
  template: `<div class="tab"><ion-router-outlet [animated]="false" [swipeGesture]="false" /></div>
    @if (tabs().length) {
      <nav>
        @for (tab of tabs(); track tab.path) {
          <a
            #link
            replaceUrl
            routerLinkActive="lit"
            ariaCurrentWhenActive="page"
            [routerLink]="tab.path || './'"
            [routerLinkActiveOptions]="{ exact: !tab.path }"
            (isActiveChange)="$event && link.scrollIntoView({ block: 'nearest', inline: 'center' })"
          >
            <ion-icon [icon]="tab.icon" aria-hidden="true" />
            <span>{{ tab.title | translate }}</span>
          </a>
        }
      </nav>
    }`,
  styles: `
    :host {
      display: contents;
    }
    .tab {
      position: relative;
      flex: 1;
    }
    nav {
      display: flex;
      overflow-x: auto;
      padding: 0 var(--ion-safe-area-right) var(--ion-safe-area-bottom, 0) var(--ion-safe-area-left);
      background: var(--card);
      box-shadow: 0 -1px 0 var(--line);
      scrollbar-width: none;
    }
    a {
      display: grid;
      flex: 1 0 84px;
      gap: 3px;
      justify-items: center;
      align-content: start;
      min-height: 44px;
      padding: 7px 4px 6px;
      color: var(--muted);
      font-size: 0.75rem;
      line-height: 1.2;
      text-align: center;
      text-decoration: none;
    }
    a:focus-visible {
      outline-offset: -3px;
    }
    .lit {
      color: var(--link);
      font-weight: 650;
      box-shadow: inset 0 2px 0 var(--ion-color-primary);
    }
    ion-icon {
      font-size: 1.375rem;
    }
  `,
})
export class RecordTabsComponent {
  /** In the order of the bar; none while the record is read. */
  readonly tabs = input.required<readonly RecordTab[]>();
}
