import { inject, Injectable } from '@angular/core';
import { AppStateService } from '../../core/app-state.service';
import { UtilityService } from '../../core/utility.service';
import { PickerService, type InputsOf } from '../pickers/picker.service';
import type { CreatedVisit, NewVisitModal } from './new-visit.modal';

/** Starts a visit from wherever a user can. */
@Injectable({ providedIn: 'root' })
export class NewVisitService {
  private readonly appState = inject(AppStateService);
  private readonly pickers = inject(PickerService);
  private readonly utility = inject(UtilityService);

  /** Something once the user has created one. Offline he is told that he cannot, before he fills in a form for nothing. */
  async start(given: InputsOf<NewVisitModal>): Promise<CreatedVisit | undefined> {
    if (!this.appState.state.hasInternetConnection) {
      this.utility.presentI18nToast({ key: 'visits.message.network.noConnection', color: 'warning' });
      return undefined;
    }
    const { NewVisitModal } = await import('./new-visit.modal');
    return this.pickers.open(NewVisitModal, given);
  }
}
