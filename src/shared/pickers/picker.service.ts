import { inject, Injectable, type InputSignal, type Type } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import type { StandardListItem } from '../../database/entities/system/standard-list-item';
import type { StandardListName } from '../../services/system/standard-list-names';
import { answerOf } from '../ui/window-answer';
import { StandardListSelectListModal } from './standard-list-select-list-modal.component';

/** A component that is opened to choose something. */
export interface Picker {
  /** Made by `closeOwnModal`; its parameter is what the picker gives. */
  readonly close: (result?: never) => void;
}

type ResultOf<Component extends Picker> = Exclude<Parameters<Component['close']>[0], undefined>;
export type InputsOf<Component> = {
  [
    Name in keyof Component as Component[Name] extends InputSignal<unknown> ? Name : never
  ]?: Component[Name] extends InputSignal<infer Value> ? Value : never;
};

/** Opens pickers and other modals that answer. */
@Injectable({ providedIn: 'root' })
export class PickerService {
  private readonly modals = inject(ModalController);
  private isOpening = false;

  /** What the user chose; nothing when the modal was closed without a choice. */
  async open<Component extends Picker>(
    component: Type<Component>,
    inputs: InputsOf<Component> = {},
  ): Promise<ResultOf<Component> | undefined> {
    // A second tap before the modal is there would open it twice.
    if (this.isOpening) return undefined;
    this.isOpening = true;
    try {
      const modal = await this.modals.create({ component, componentProps: inputs });
      // From then on it lies over what opened it, and what it shows can open the next one.
      modal.addEventListener('ionModalWillPresent', () => (this.isOpening = false), { once: true });
      return (await answerOf<ResultOf<Component>>(modal)).data;
    } finally {
      this.isOpening = false;
    }
  }

  /** `showUuids` narrows the choice to these items. */
  pickStandardListItem(
    type: StandardListName,
    title: string,
    showUuids?: string[],
  ): Promise<StandardListItem | undefined> {
    return this.open(StandardListSelectListModal, { type, title, showUuids });
  }
}
