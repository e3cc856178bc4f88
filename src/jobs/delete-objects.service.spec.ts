import { of, Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../dev-server/backend';
import { Device } from '../../testing/device';
import { createInjector } from '../../testing/injector';
import { platformProviders } from '../../testing/platform';
import { keepHere, localTable } from '../../testing/local-rows';
import { record } from '../../testing/records';
import { NoticesService } from '../core/notices.service';
import { AttachmentType, SpecificationAttachmentType } from '../database/entities/system/attachment';
import { QueueJob } from '../database/entities/system/queue-job';
import { KeyValueStore } from '../platform/key-value-store';
import { SurveyAnswerService } from '../services/surveys/survey-answer.service';
import { AuthService } from '../session/auth.service';
import { AttachmentService } from '../sync/attachments/attachment.service';
import { JobQueueService } from '../sync/queue/job-queue.service';
import type { GivenUpJob } from '../sync/queue/job-runner';
import { DeleteObjectsService } from './delete-objects.service';

const KEY = 'ann.todelete.tmp';

const givenUp = (index: number, connectionLost = false): GivenUpJob => {
  const payload = JSON.stringify({ event: 'removeRemoteDeletedObjectsLocally', eventParams: { index } });
  return { job: new QueueJob({ payload, sync_id: 'cafe0001' }), connectionLost, mayWait: false, logId: 'beef0001' };
};

let givenUp$: Subject<GivenUpJob>;
beforeEach(() => void (givenUp$ = new Subject()));

async function start() {
  const injector = createInjector([
    ...platformProviders(),
    { provide: AuthService, useValue: { authenticatedUser$: of({ username: 'ann' }) } },
    { provide: JobQueueService, useValue: { givenUp$ } },
  ]);
  const storage = injector.get(KeyValueStore);
  await storage.set(KEY, '3');
  const service = injector.get(DeleteObjectsService);
  await vi.waitFor(() => expect(service.state.currentDeleteIndex).toBe(3));
  return { service, storage, errors: injector.get(NoticesService).errors };
}

it('goes on where it was, and ends when the third job of a position is given up', async () => {
  const { service, storage, errors } = await start();
  expect(service.state).toMatchObject({ currentDeleteIndex: 3, storageKey: KEY });
  // Two of one position, one of the next, and any number while the connection is lost are no reason to end.
  for (const failure of [givenUp(3), givenUp(3), givenUp(4), ...Array(4).fill(givenUp(4, true)), givenUp(4)]) {
    givenUp$.next(failure);
  }
  await new Promise(setImmediate);
  expect(await storage.get(KEY)).toBe('3');
  expect(errors()).toEqual([]);

  givenUp$.next(givenUp(4));
  await vi.waitFor(() => expect(errors()).toHaveLength(1));
  expect(await storage.get(KEY)).toBeNull();
  expect(service.state.currentDeleteIndex).toBe(-1);
});

it('removes what is gone there, and opportunities that a colleague has got', async () => {
  const backend = createBackend({ empty: true });
  const device = new Device(backend);
  const app = await device.logIn('rep.quorvane');
  await app.get(AuthService).loadCurrentUser();
  const { id: owner_id, country_id } = app.get(AuthService).loggedUser()!;
  // No step of his synchronisation reads colors.
  backend.data.insert('product_colors', record('product_colors', { country_id }));
  const tables = ['opportunities', 'tasks', 'documents', 'survey_questions'];
  for (const table of tables) {
    const rows = ['kept', 'gone'].map((uuid) => backend.data.insert(table, record(table, { uuid, owner_id })));
    await keepHere(app, table, rows);
    backend.data.remove(table, 'gone');
  }
  await keepHere(app, 'opportunities', [
    backend.data.insert('opportunities', record('opportunities', { uuid: 'of a colleague', owner_id: 1 })),
  ]);
  const checks = app.get(DeleteObjectsService);
  await vi.waitFor(() => expect(checks.state.servicesCount).toBeGreaterThan(0));
  for (let place = 0; place < checks.state.servicesCount; place++) await checks.deleteLocalObjects(place);
  for (const table of tables) {
    const left = await localTable(app, table).find({ deleted_at: null });
    expect([table, left.map((row) => Reflect.get(row, 'uuid'))]).toEqual([table, ['kept']]);
  }
  expect(await localTable(app, 'product_colors').count(null)).toBe(0);
  await device.end();
});

it('removes every kind of file that the back end no longer has, and takes the photos of surveys out of their answers', async () => {
  const backend = createBackend({ empty: true });
  const device = new Device(backend);
  const app = await device.logIn('rep.sfa');
  await app.get(AuthService).loadCurrentUser();
  const types = [SpecificationAttachmentType.SPECIFICATION_REPORT, AttachmentType.PHOTO, AttachmentType.OTHER];
  const there = [...types, AttachmentType.OTHER].map((type_id, place) =>
    backend.data.insert('attachments', { uuid: `file-${place}`, type_id, related_model_uuid: 'answer' }),
  );
  const files = there.map((row) => ({ ...row, remote_uuid: row.uuid, synced_at: '2999-01-01 00:00:00' }));
  await app.get(AttachmentService).upsertLocalP(files);
  const answer = record('survey_answers', { uuid: 'answer', answer: JSON.stringify(['file-2', 'file-3']) });
  await app.get(SurveyAnswerService).upsertLocalP(answer);

  for (const { uuid } of there.slice(0, 3)) backend.data.remove('attachments', uuid);
  const checks = app.get(DeleteObjectsService);
  await vi.waitFor(() => expect(checks.state.servicesCount).toBeGreaterThan(0));
  for (let place = 0; place < checks.state.servicesCount; place++) await checks.deleteLocalObjects(place);
  expect((await app.get(AttachmentService).findLocalP()).map(({ uuid }) => uuid)).toEqual(['file-3']);
  expect(await app.get(SurveyAnswerService).findOneLocalP({ uuid: 'answer' })).toMatchObject({ answer: '["file-3"]' });
  await device.end();
});
