/*
 * Turns the session, the current address and the menu state into the signals the side menu shows,
 * and answers its taps. The user, the app info and the address meet in one computed list of
 * entries, which is derived anew when one of these signals changes, as the OnPush view needs.
 * Opening a screen and synchronising are started without waiting, while the menu closes beside
 * them. A logout is a chain of questions asked in order, and it closes the menu only when it is
 * called off.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonMenu } from '@ionic/angular/ion-menu';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { MenuController } from '@ionic/angular/menu-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { cloudDownloadOutline, logOutOutline } from 'ionicons/icons';
import { filter, map } from 'rxjs';
import { AppStateService } from '../core/app-state.service';
import { AuthService } from '../session/auth.service';
import { CurrentUser } from '../session/current-user';
import { LeaveScreenService } from '../shared/pages/leave-screen.service';
import { UnsavedInputService } from '../shared/pages/unsaved-input.service';
import { ConfirmService } from '../shared/ui/confirm.service';
import { JobQueueStateService } from '../sync/queue/job-queue-state.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import { closeMenu } from './close-menu';
import { isVisible, isWithin, menuItemsOf, TODO_LIST_ROUTE } from './menu-items';
import { MenuStateService } from './menu-state.service';

/** Who is logged in, what he may open, and the synchronisation by hand. */
@Component({
  selector: 'app-side-menu',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    IonBadge,
    IonButton,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonMenu,
    IonToolbar,
    TranslatePipe,
  ],
  templateUrl: './side-menu.component.html',
  styleUrl: './side-menu.component.scss',
})
export class SideMenuComponent {
  private readonly appState = inject(AppStateService);
  private readonly authService = inject(AuthService);
  private readonly confirm = inject(ConfirmService);
  private readonly jobQueue = inject(JobQueueService);
  private readonly leaveScreen = inject(LeaveScreenService);
  private readonly unsavedInput = inject(UnsavedInputService);
  private readonly menu = inject(MenuController);
  private readonly menuState = inject(MenuStateService);
  private readonly navigation = inject(NavController);
  /**
   * Has to stay above `url`, whose initialiser reads it: fields are set from top to bottom. The
   * same holds for `appState` and `isOnline`.
   */
  private readonly router = inject(Router);

  protected readonly icons = { cloudDownloadOutline, logOutOutline };
  protected readonly user = inject(CurrentUser).user;
  protected readonly appInfo = inject(CurrentUser).app;
  /**
   * Undefined until the stream has emitted, which `logout()` treats like a missing network: it
   * asks first.
   */
  protected readonly isOnline = toSignal(this.appState.hasInternetConnection$);
  protected readonly isSyncing = toSignal(inject(JobQueueStateService).jobLabel$.pipe(map((label) => label !== '')));
  /** A plain `router.url` in the template would not refresh: nothing tells the view that it changed. */
  private readonly url = toSignal(
    this.router.events.pipe(
      filter((event) => event instanceof NavigationEnd),
      map((event) => event.urlAfterRedirects),
    ),
    { initialValue: this.router.url },
  );

  /**
   * First letters of the first and the last name: "Ann Maria Lee" gives "AL", "Ann" gives "A".
   * Doubled spaces leave no empty names behind, and without a user `join` turns the undefined
   * entry into an empty text.
   */
  protected readonly initials = computed(() => {
    const names = (this.user()?.fullname ?? '').split(' ').filter(Boolean);
    return [names.at(0), names.length > 1 ? names.at(-1) : ''].map((name) => name?.charAt(0)).join('');
  });
  /**
   * Stays empty until both the user and the app info are there, since the choice of items depends
   * on both.
   */
  protected readonly entries = computed(() => {
    const user = this.user();
    const info = this.appInfo();
    if (!user || !info) return [];
    // Query and fragment are cut off before the comparison, so "/accounts/5?tab=orders" is matched
    // as "/accounts/5".
    const [path] = this.url().split(/[?#]/);
    return menuItemsOf(info.name)
      .filter((item) => isVisible(item, user, this.menuState.properties()))
      .map((item) => ({
        ...item,
        isHere: isWithin(path, item),
        badge: item.route === TODO_LIST_ROUTE ? this.menuState.todoBadge() : 0,
      }));
  });

  /** The screen opens while the menu still closes. */
  protected navigateTo(route: string): void {
    void this.navigation.navigateRoot(route);
    void closeMenu(this.menu);
  }

  protected sync(): void {
    void this.jobQueue.createSyncJob('full-sync', true);
    void closeMenu(this.menu);
  }

  protected async logout(): Promise<void> {
    // Without a network he cannot log in again.
    const isSure = this.isOnline() || (await this.confirm.askFor('navigation.offlineLogout', { destructive: true }));
    // The screen is asked only after the first question is settled, so a refused offline logout
    // brings up no second one.
    if (isSure && (await this.leaveScreen.isAllowed())) {
      // Must be finished before the logout, which loads the page afresh and drops what is held in
      // memory.
      await this.unsavedInput.putAside();
      await this.authService.logout();
    } else await closeMenu(this.menu);
  }
}
