import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { MenuController } from '@ionic/angular/menu-controller';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronBack, cloudUploadOutline, menuOutline } from 'ionicons/icons';
import { filter, map, startWith, tap } from 'rxjs';
import { JobQueueStateService, type ExecutedJob } from '../sync/queue/job-queue-state.service';
import { SynchronizationModalService } from '../sync/synchronization-modal.service';
import { BackService } from './back.service';
import { SingleModal } from './single-modal';
import { SyncModalService } from './sync-modal.service';
import { SyncRunningIconComponent } from './sync-running-icon.component';
import { toolbarRouteState, toolbarSyncStatus } from './toolbar-status';
import { WorkdayCheckService } from './workday-check.service';

/** The one toolbar over all screens: the way back, the menu, and how the synchronisation is doing. */
@Component({
  selector: 'app-new-toolbar',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonHeader, IonIcon, IonToolbar, SyncRunningIconComponent, TranslatePipe],
  templateUrl: './new-toolbar.component.html',
  styleUrl: './new-toolbar.component.scss',
})
export class NewToolbarComponent {
  private readonly menu = inject(MenuController);
  private readonly queueState = inject(JobQueueStateService);
  private readonly router = inject(Router);
  private readonly workdayCheck = inject(WorkdayCheckService);
  private readonly errorModal = new SingleModal(inject(ModalController));
  private readonly queue = toSignal(this.queueState.state$, { requireSync: true });

  protected readonly back = inject(BackService);
  protected readonly syncModal = inject(SyncModalService);
  protected readonly icons = { chevronBack, cloudUploadOutline, menuOutline };
  protected readonly status = computed(() => toolbarSyncStatus<ExecutedJob>(this.queue()));
  protected readonly progress = toSignal(inject(SynchronizationModalService).progress$, { requireSync: true });
  protected readonly route = toSignal(
    this.router.events.pipe(
      filter((event) => event instanceof NavigationEnd),
      map((event) => event.urlAfterRedirects),
      startWith(this.router.url),
      tap(() => void this.workdayCheck.run()),
      map(toolbarRouteState),
    ),
    { requireSync: true },
  );

  /** When the menu is closed without a choice, its button has the focus again. */
  protected async openMenu(button: HTMLElement): Promise<void> {
    const { url } = this.router;
    const menu = await this.menu.get();
    const goBack = () => this.router.url === url && button.focus();
    // The menu still takes the focus during this event, so the button gets it afterwards.
    menu?.addEventListener('ionDidClose', () => queueMicrotask(goBack), { once: true });
    await this.menu.open();
  }

  protected openSyncModalError(latestExecutedJob: ExecutedJob | null): void {
    this.errorModal.open(async () => {
      const { SyncErrorModal } = await import('./sync-error.modal');
      return { component: SyncErrorModal, componentProps: { latestExecutedJob } };
    });
  }
}
