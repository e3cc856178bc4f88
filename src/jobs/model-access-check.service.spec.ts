import { afterEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { platformProviders } from '../../testing/platform';
import { clock } from '../core/clock';
import { KeyValueStore } from '../platform/key-value-store';
import { ModelAccessCheckService } from './model-access-check.service';

const KEY = 'ann.synchronization.latestModelAccessCheckDate';
const NOW = '2024-05-03 10:00:00';

afterEach(() => vi.restoreAllMocks());

it.each([
  { when: 'before the first synchronisation has ended', checked: null, synced: null, after: null },
  { when: 'counted from the synchronisation', checked: null, synced: '2024-05-01 10:00:01', after: 'unchanged' },
  { when: 'a second too early', checked: '2024-05-01 10:00:01', synced: NOW, after: 'unchanged' },
  { when: 'after two days', checked: '2024-05-01 10:00:00', synced: NOW, after: NOW },
  { when: 'with a date in the future', checked: '2025-01-01 10:00:00', synced: NOW, after: NOW },
])('is due every two days: $when', async ({ checked, synced, after }) => {
  vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2024, 4, 3, 10));
  const injector = createInjector(platformProviders());
  const storage = injector.get(KeyValueStore);
  if (checked) await storage.set(KEY, checked);
  await injector.get(ModelAccessCheckService).checkForRemoteModelsAccess('ann', synced);
  expect(await storage.get(KEY)).toBe(after === 'unchanged' ? (checked ?? synced) : after);
});
