import { inject, Injectable } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { CustomToastService } from '../core/custom-toast.service';
import { JobQueueStateService } from '../sync/queue/job-queue-state.service';
import { SynchronizationModalService } from '../sync/synchronization-modal.service';
import { SingleModal } from './single-modal';

/** The kinds of synchronisation that tell how far they are. */
const WITH_PROGRESS = ['full-sync', 'first-sync', 'accounts-sync', 'orders-sync', 'spec-sync', 'visits-sync'];

/** The window with the progress of the running synchronisation. It closes when that ends. */
@Injectable({ providedIn: 'root' })
export class SyncModalService {
  private readonly modal = new SingleModal(inject(ModalController));
  private readonly queueState = inject(JobQueueStateService);
  private readonly toasts = inject(CustomToastService);

  constructor() {
    const progress = inject(SynchronizationModalService);
    this.queueState.jobLabel$.subscribe(() => {
      progress.reset();
      this.modal.close();
    });
  }

  openSyncModal(): void {
    if (!WITH_PROGRESS.includes(this.queueState.state.jobLabel)) return;
    // That notice only told how to open this window.
    this.toasts.end('synchronization.message.info.syncIsRunningOnBackground');
    this.modal.open(async () => {
      const { SyncModal } = await import('./sync.modal');
      return { component: SyncModal };
    });
  }
}
