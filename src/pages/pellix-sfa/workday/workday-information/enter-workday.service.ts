import { inject, Injectable } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { SLIP } from '../../../../shared/pages/leave-screen.service';
import { answerOf } from '../../../../shared/ui/window-answer';
import { WorkdayInformationModal } from './workday-information.modal';

/** Has the user begin his working day. Neither a tap outside nor the way back gets past it. */
@Injectable({ providedIn: 'root' })
export class EnterWorkdayService {
  private readonly modals = inject(ModalController);

  /** Ends when the day has begun. */
  async start(): Promise<void> {
    const modal = await this.modals.create({
      component: WorkdayInformationModal,
      backdropDismiss: false,
      canDismiss: async (_, role) => role !== SLIP,
    });
    await answerOf(modal);
  }
}
