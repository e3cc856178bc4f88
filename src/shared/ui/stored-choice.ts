import { inject, signal, type Signal, type WritableSignal } from '@angular/core';
import { LoggerService } from '../../core/logger.service';
import { KeyValueStore } from '../../platform/key-value-store';
import { AuthService } from '../../session/auth.service';

export interface StoredChoice<Value> extends WritableSignal<Value> {
  /** False while the stored choice is being read, when the signal still holds its initial value. */
  readonly isRestored: Signal<boolean>;
}

/**
 * A choice that the logged user finds again after a restart, such as the order of a list. A signal that keeps what it
 * is set to. For field initialisers.
 */
export function storedChoice<Value>(name: string, initial: Value): StoredChoice<Value> {
  const storage = inject(KeyValueStore);
  const logger = inject(LoggerService);
  const key = `${inject(AuthService).loggedUser()?.username}.${name}`;
  const choice = signal(initial);
  const isRestored = signal(false);
  const { set } = choice;

  const chosen = (value: Value) => {
    set(value);
    isRestored.set(true);
    storage.set(key, value).catch((error: unknown) => {
      void logger.warn('A choice was not kept.', { section: 'settings', name, error });
    });
  };
  storage
    .get<Value>(key)
    .catch((error: unknown) => {
      void logger.warn('A choice could not be read.', { section: 'settings', name, error });
      return null;
    })
    .then((stored) => {
      // Whoever has chosen meanwhile keeps that.
      if (stored !== null && !isRestored()) set(stored);
      isRestored.set(true);
    });

  return Object.assign(choice, {
    isRestored: isRestored.asReadonly(),
    set: chosen,
    update: (change: (value: Value) => Value) => chosen(change(choice())),
  });
}
