/*
 * Plays through the life of typed input: a form is opened in a window, its text is put aside, and
 * a second form opened under the same name shows what comes back. The windows are child injectors
 * of one app injector, so they share the store and the login, while destroying one ends just its
 * own form. Tests change `user` to switch the login, and `told` collects the messages of the
 * toasts.
 */
import { createEnvironmentInjector, runInInjectionContext, type EnvironmentInjector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { platformProviders } from '../../../testing/platform';
import { CustomToastService } from '../../core/custom-toast.service';
import { KeyValueStore } from '../../platform/key-value-store';
import { AuthService } from '../../session/auth.service';
import { editedCopy } from './edited-copy';
import { UnsavedInputService } from './unsaved-input.service';

let app: EnvironmentInjector;
/**
 * Read anew at each call, so a test can log somebody in or out while forms are open. The storage
 * key takes the username when a form is built.
 */
let user: { username: string } | null;
let told: string[];

beforeEach(() => {
  user = { username: 'ann' };
  app = createInjector([
    ...platformProviders(),
    { provide: AuthService, useValue: { loggedUser: () => user } },
  ]) as EnvironmentInjector;
  told = [];
  app.get(CustomToastService).activeToasts$.subscribe(({ message }) => told.push(message));
});

afterEach(() => vi.unstubAllGlobals());

/**
 * Real time for effects and storage to finish, but far less than the 500 ms pause after which
 * input is kept, so the tests put it aside themselves.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 20));

/** A form in a window about one visit. */
async function open(visit = 'visit', stored = { notes: '', place: 'Gent' }) {
  const window = createEnvironmentInjector([], app);
  // Saving destroys the window while the save still runs, as a modal does that closes with its
  // values.
  const form = runInInjectionContext(window, () =>
    editedCopy({ values: () => stored, keptFor: () => visit, save: () => window.destroy() }),
  );
  await settled();
  return { form, window };
}
const putAside = () => app.get(UnsavedInputService).putAside();

it('brings back what was typed where it was typed, for who typed it, and nothing that is newer by now', async () => {
  const { form } = await open();
  form.change('notes', 'Wants blue');
  await putAside();

  expect((await open('another')).form.record().notes).toBe('');
  user = { username: 'bob' };
  expect((await open()).form.record().notes).toBe('');
  user = { username: 'ann' };
  expect(told).toEqual([]);
  // Only the changed field was kept, so the notes come back while the place shows the newer
  // "Breda" and not "Gent".
  const again = await open('visit', { notes: '', place: 'Breda' });
  expect([again.form.record(), told]).toEqual([{ notes: 'Wants blue', place: 'Breda' }, ['records.restored']]);

  // The notice ends with that input, and not because another form has none.
  const ended: unknown[] = [];
  app.get(CustomToastService).ended$.subscribe((key) => ended.push(key));
  await open('another');
  expect(ended).toEqual([]);
  // The notes are empty again as at the start, so the form counts as unchanged, which drops the
  // entry and ends the notice.
  again.form.change('notes', '');
  await settled();
  expect(ended).toEqual(['records.restored']);
});

// In the last row the user has to be null before the window is destroyed: with a login still
// there, closing counts as giving the input up and removes the entry.
it.each<[string, (opened: Awaited<ReturnType<typeof open>>) => unknown, string]>([
  ['it was saved', ({ form }) => form.save(), ''],
  ['its window was closed', ({ window }) => window.destroy(), ''],
  ['it was taken back', ({ form }) => form.change('notes', ''), ''],
  ['the login ended by itself', ({ window }) => ((user = null), window.destroy()), 'Wants blue'],
])('after %s, knows what is to come back', async (_, end, expected) => {
  const opened = await open();
  opened.form.change('notes', 'Wants blue');
  await putAside();
  await end(opened);
  await settled();
  user = { username: 'ann' };
  await vi.waitFor(async () => expect((await open()).form.record().notes).toBe(expected));
});

it('leaves what was typed last to the next page where the store cannot be reached any more', async () => {
  const session = new Map<string, string>();
  vi.stubGlobal('sessionStorage', {
    getItem: (key: string) => session.get(key) ?? null,
    setItem: (key: string, text: string) => void session.set(key, text),
    removeItem: (key: string) => void session.delete(key),
  });
  const { form } = await open();
  form.change('notes', 'Wants blue');
  await putAside();
  const store = app.get(KeyValueStore);
  const set = vi.spyOn(store, 'set').mockRejectedValue(new Error('Connection lost'));
  form.change('notes', 'Wants more blue');
  await putAside();
  // The store still holds "Wants blue", since the second write failed. The text left here is
  // newer, and opening the form looks for it before asking the store.
  app.get(UnsavedInputService).leaveToNextPage();
  set.mockRestore();

  const again = await open();
  expect([again.form.record().notes, session.size]).toEqual(['Wants more blue', 0]);
  // Closing the window also has to remove the older entry in the store, or "Wants blue" would come
  // back next time.
  again.window.destroy();
  await settled();
  expect((await open()).form.record().notes).toBe('');
});
