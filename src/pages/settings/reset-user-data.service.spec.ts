/*
 * Checks that a reset wipes either everything of one user or nothing, and that the data of others
 * survive. A table drives the first test through four outcomes of the deletion and compares the
 * order of the steps, the stored keys, the toasts and the remaining files. The stubs of the queue,
 * the files and the page reload all write to one shared array, which gives that order. The second
 * test covers a database that could not even be opened.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { memoryFilesProvider, MemoryUserFiles } from '../../../testing/memory-user-files';
import { platformProviders } from '../../../testing/platform';
import { CustomToastService } from '../../core/custom-toast.service';
import { NoticesService } from '../../core/notices.service';
import { keepHere } from '../../../testing/local-rows';
import { DatabaseError } from '../../database/database-error';
import { DatabaseService } from '../../database/database.service';
import { Files } from '../../platform/files';
import { KeyValueStore } from '../../platform/key-value-store';
import { AuthService } from '../../session/auth.service';
import { PageReload } from '../../session/page-reload';
import { JobQueueService } from '../../sync/queue/job-queue.service';
import { ResetUserDataService } from './reset-user-data.service';

/**
 * The first key belongs to the user ann.smith but begins with 'ann.' as well, so a wipe of ann
 * that went by this prefix alone would take it along.
 */
const OTHERS = ['ann.smith.settings.language', 'app.version'];
const ANNS = ['ann.settings.language', 'ann:last_distributor_id', 'authentication.user'];

beforeEach(() => vi.spyOn(console, 'log').mockImplementation(() => undefined));
afterEach(() => vi.restoreAllMocks());

it.each([
  {
    name: 'the file is deleted',
    deletion: async () => true,
    steps: ['pause', 'close', 'delete', 'reload'],
    keys: OTHERS,
    toasts: [],
  },
  {
    name: 'another window holds the file',
    deletion: async () => false,
    steps: ['pause', 'close', 'delete', 'open', 'resume'],
    keys: [...ANNS, ...OTHERS],
    toasts: ['settings.message.error.dataNotWiped'],
  },
  {
    name: 'the deletion breaks',
    deletion: () => Promise.reject(new Error('no access')),
    steps: ['pause', 'close', 'delete', 'open', 'resume'],
    keys: [...ANNS, ...OTHERS],
    toasts: ['settings.message.error.dataNotWiped'],
  },
  {
    name: 'the file is neither deleted nor opened again',
    // After the failed deletion the file cannot be opened either. The queue then stays paused and
    // the page reloads, without a toast.
    deletion: async () => false,
    locked: true,
    steps: ['pause', 'close', 'delete', 'open', 'reload'],
    keys: [...ANNS, ...OTHERS],
    toasts: [],
  },
])('wipes all of a user or nothing: $name', async ({ deletion, locked, steps, keys, toasts }) => {
  const done: string[] = [];
  const shown: string[] = [];
  const files = new MemoryUserFiles();
  // Bound before the spy replaces the method: a call of files.open inside the mock would end in
  // the mock again.
  const open = files.open.bind(files);
  vi.spyOn(files, 'open').mockImplementation(async (username) => {
    done.push('open');
    // The setup opens the database too and must succeed, so an open fails only once a deletion was
    // tried.
    if (locked && done.includes('delete')) throw new Error('The file is in use');
    return { ...(await open(username)), close: async () => void done.push('close') };
  });
  vi.spyOn(files, 'delete').mockImplementation(() => {
    done.push('delete');
    return deletion();
  });
  vi.spyOn(files, 'userNames').mockResolvedValue(['ann', 'ann.smith']);
  const injector = createInjector([
    ...platformProviders(),
    { provide: JobQueueService, useValue: { pause: () => done.push('pause'), resume: () => done.push('resume') } },
    { provide: PageReload, useValue: { reload: () => done.push('reload') } },
    memoryFilesProvider(files),
  ]);
  const storage = injector.get(KeyValueStore);
  for (const key of [...ANNS, ...OTHERS]) await storage.set(key, { username: 'ann' });
  await injector.get(AuthService).loadCurrentUser();
  await injector.get(DatabaseService).openDatabase('ann');
  // Only anns.jpg is named by a row, so bobs.jpg must outlive the wipe although it lies in the
  // same place.
  await keepHere(injector, 'attachments', [{ id: 1, file_path: 'anns.jpg' }]);
  const photos = injector.get(Files);
  const archive = 'brisacrm.ann.sqlite.zip';
  for (const name of ['anns.jpg', 'bobs.jpg', archive]) await photos.writeText(name, 'Bytes');
  injector.get(CustomToastService).activeToasts$.subscribe(({ message }) => shown.push(message));
  // Drops the open of the setup. The array is emptied in place because the stubs hold on to this
  // very one.
  done.length = 0;

  await injector.get(ResetUserDataService).reset();
  // The reset does not wait for its toast, so the toast may arrive after the promise has resolved.
  await vi.waitFor(() => expect(shown).toEqual(toasts));

  expect(done).toEqual(steps);
  expect(await storage.keys()).toEqual([...keys].sort());
  // A case expects a wipe when its keys lack the first one of ann. The files must then give false,
  // false, true: the photo and the archive of ann are gone, and bobs.jpg stays.
  const isWiped = !keys.includes(ANNS[0]);
  const isHere = await Promise.all(['anns.jpg', archive, 'bobs.jpg'].map((name) => photos.exists(name)));
  expect(isHere).toEqual([!isWiped, !isWiped, true]);
  // Work goes on only with an open database, so the connection and the resumed queue must go
  // together. Both cases that reload end without a connection.
  expect(injector.get(DatabaseService).isConnected()).toBe(steps.includes('resume'));
  expect(injector.get(NoticesService).loading()).toEqual([]);
});

it('wipes also a file that cannot be opened', async () => {
  const files = new MemoryUserFiles();
  // Without a connection the query for the user's photos has nothing to read from, and the reset
  // must still get as far as the deletion.
  vi.spyOn(files, 'open').mockRejectedValue(new DatabaseError('damaged', 'No.'));
  const deletion = vi.spyOn(files, 'delete').mockResolvedValue(true);
  const reload = vi.fn();
  const injector = createInjector([
    ...platformProviders(),
    { provide: PageReload, useValue: { reload } },
    memoryFilesProvider(files),
  ]);
  await injector.get(KeyValueStore).set('authentication.user', { username: 'ann' });
  await injector.get(AuthService).loadCurrentUser();
  await expect(injector.get(DatabaseService).openDatabase('ann')).rejects.toThrow();
  await injector.get(ResetUserDataService).reset();
  expect(deletion).toHaveBeenCalledWith('ann');
  expect(reload).toHaveBeenCalledOnce();
});
