/*
 * Checks `storedChoice` against a key-value store in memory: that a choice survives a restart for
 * its own user, that a late read does not undo a new choice, and that a failed read still ends the
 * restoring. A restart is played by calling `open` again with the same storage.
 */
import { runInInjectionContext } from '@angular/core';
import { expect, it } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { MemoryKeyValueStore, platformProviders } from '../../../testing/platform';
import { KeyValueStore } from '../../platform/key-value-store';
import { AuthService } from '../../session/auth.service';
import { storedChoice } from './stored-choice';

/**
 * A timer fires after the promise callbacks already queued, so a read from memory has reached the
 * choice by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

/** The choice as the user finds it after a start of the app. */
function open(storage: MemoryKeyValueStore, username: string) {
  const injector = createInjector([
    ...platformProviders(),
    { provide: KeyValueStore, useValue: storage },
    { provide: AuthService, useValue: { loggedUser: () => ({ username }) } },
  ]);
  // `storedChoice` calls `inject`, which needs an injection context.
  return runInInjectionContext(injector, () => storedChoice('orders.sort', 'date'));
}

it('keeps what each user has chosen', async () => {
  const storage = new MemoryKeyValueStore();
  const choice = open(storage, 'ann');
  await settled();
  expect(choice()).toBe('date');
  choice.set('price');
  // `update` has to store its result just as `set` does, so 'price' becomes 'price, name' in the
  // storage too.
  choice.update((value) => `${value}, name`);
  const again = open(storage, 'ann');
  const other = open(storage, 'ben');
  await settled();
  expect([again(), other()]).toEqual(['price, name', 'date']);
});

it('does not bring back an older choice after a new one', async () => {
  const storage = new MemoryKeyValueStore();
  await storage.set('ann.orders.sort', 'price');
  const choice = open(storage, 'ann');
  // Set before the read can deliver 'price', which is then dropped.
  choice.set('name');
  await settled();
  expect(choice()).toBe('name');
  expect(await storage.get('ann.orders.sort')).toBe('name');
});

it('tells when the stored choice is there, also when it cannot be read', async () => {
  const storage = new MemoryKeyValueStore();
  storage.get = () => Promise.reject(new Error('no access'));
  const choice = open(storage, 'ann');
  expect(choice.isRestored()).toBe(false);
  await settled();
  expect([choice.isRestored(), choice()]).toEqual([true, 'date']);
});
