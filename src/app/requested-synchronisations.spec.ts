import { Injector, runInInjectionContext, type Type } from '@angular/core';
import { afterEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../dev-server/backend';
import type { ReadyUser } from '../../dev-server/ready-users';
import { RunningApp } from '../../testing/running-app';
import { VirtualTimers } from '../../testing/timers';
import { clock } from '../core/clock';
import { NoticesService } from '../core/notices.service';
import { SpecificationsPage } from '../pages/specifications/specification-list/specifications.page';
import { ResyncDataComponent } from '../shared/lists/resync-data.component';
import { ListItemWords } from '../shared/pipes/list-item-words';
import { SyncSection } from '../sync/sync-section';

let app: RunningApp;
afterEach(async () => {
  await app.end();
  vi.restoreAllMocks();
});

it.each<[string, ReadyUser, Type<object>, string]>([
  ['specifications', 'specifier.quorvane', SpecificationsPage, 'synchronise'],
  ['my-accounts', 'rep.sfa', ResyncDataComponent, 'resync'],
])('tells whoever asked for his %s that they could not be read, until they are', async (path, user, type, button) => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const timers = new VirtualTimers();
  vi.spyOn(clock, 'now').mockImplementation(() => timers.now);
  const backend = createBackend({ scale: 0.1, now: () => timers.now });
  app = await RunningApp.logIn(backend, timers, user);
  const injector = Injector.create({ parent: app.services, providers: [{ provide: ListItemWords, useValue: {} }] });
  const screen = runInInjectionContext(injector, () => new type());
  Object.assign(screen, { syncType: () => SyncSection.ACCOUNTS });
  const told = (keys: string[]) =>
    vi.waitFor(
      async () => {
        await timers.advance(10_000);
        const { errors } = app.get(NoticesService);
        expect(errors().map(({ key }) => key)).toEqual(keys);
      },
      { timeout: 20_000 },
    );

  backend.faults.add({ kind: 500, match: `GET ${path}` });
  await (Reflect.get(screen, button) as { start(): Promise<void> }).start();
  await told(['synchronization.message.error.syncError']);
  backend.faults.clear();
  await told([]);
});
