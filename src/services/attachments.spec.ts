import type { Injector, Type } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import type { ReadyUser } from '../../dev-server/ready-users';
import { Device } from '../../testing/device';
import { record } from '../../testing/records';
import { environment } from '../core/environment';
import { DatabaseService } from '../database/database.service';
import { SurveyQuestionType } from '../database/entities/surveys/survey-question';
import { VisitStatus } from '../database/entities/visits/visit';
import { entityClassOf } from '../database/tables';
import { Files } from '../platform/files';
import type { AttachmentService } from '../sync/attachments/attachment.service';
import { AccountProductClusterAttachmentService } from './accounts/account-product-cluster-attachment.service';
import { StoreSurveyAnswerAttachmentService } from './surveys/store-survey-answer-attachment.service';
import { SurveyAnswerAttachmentService } from './surveys/survey-answer-attachment.service';
import { modelType } from './system/model-type';
import { VisitAttachmentService } from './visits/visit-attachment.service';

const DAY = '2024-05-06';
let backend: Backend;
let devices: Device[];

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${DAY}T10:00:00Z`) });
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  devices = [];
});
afterEach(async () => {
  vi.useRealTimers();
  await Promise.all(devices.map((device) => device.end()));
});

function logIn(username: ReadyUser = 'stores.quorvane'): Promise<Injector> {
  const device = new Device(backend);
  devices.push(device);
  return device.logIn(username);
}

/** A photo that the representative took and sent with his phone. */
async function takePhoto(type: Type<AttachmentService>, values: object): Promise<string> {
  const phone = await logIn();
  await phone.get(Files).writeText('photo.jpg', 'a shelf');
  const service = phone.get(type);
  const photo = { type_id: service.attachmentType, file_path: 'photo.jpg', ...values };
  const { uuid } = await service.upsertLocalP(photo);
  await service.synchronizeP();
  return uuid;
}

async function save(app: Injector, table: string, values: object): Promise<void> {
  await app
    .get(DatabaseService)
    .getRepository(entityClassOf(table))
    .save([record(table, values)]);
}

async function expectPhoto(app: Injector, type: Type<AttachmentService>, uuid: string): Promise<void> {
  const name = await app.get(type).fileOf({ uuid });
  expect(await app.get(Files).readText(name!)).toBe('a shelf');
}

it('reads the rows of availability photos at once and a file when it is shown', async () => {
  backend.data.insert('account_product_cluster', record('account_product_cluster', { uuid: 'cluster' }));
  const uuid = await takePhoto(AccountProductClusterAttachmentService, { related_model_uuid: 'cluster' });
  const tablet = await logIn();
  const service = tablet.get(AccountProductClusterAttachmentService);
  await service.synchronizeOneWayP();
  expect(await service.findLocalP()).toMatchObject([{ uuid, related_model_uuid: 'cluster', file_path: null }]);
  await expectPhoto(tablet, AccountProductClusterAttachmentService, uuid);
});

it('reads the photos of a store visit that came later than they did, each file when it is shown', async () => {
  const visit = { uuid: 'visit', visit_plan_uuid: 'plan' };
  backend.data.insert('visits', record('visits', visit));
  const uuid = await takePhoto(VisitAttachmentService, { related_model_uuid: 'visit' });
  const tablet = await logIn('stores-manager.quorvane');
  const service = tablet.get(VisitAttachmentService);
  await save(tablet, 'visits', { uuid: 'other', visit_plan_uuid: 'plan' });
  await service.synchronizeP();
  expect(await service.findLocalP()).toEqual([]);
  vi.setSystemTime(new Date(`${DAY}T16:00:00Z`));
  await service.synchronizeP();

  await save(tablet, 'visits', visit);
  await service.synchronizeP();
  expect(await service.findLocalP()).toMatchObject([{ uuid, file_path: null }]);
  await expectPhoto(tablet, VisitAttachmentService, uuid);

  // Once shown, a photo can be seen without a network as well, and one that was taken here always.
  for (const device of devices) {
    await (await device.restart()).get(VisitAttachmentService).synchronizeP();
    device.network.online = false;
    await expectPhoto(await device.restart(), VisitAttachmentService, uuid);
  }
});

it('reads the photos of survey answers by their user, and for stores only those of visits going on', async () => {
  const uuid = await takePhoto(SurveyAnswerAttachmentService, { related_model_uuid: 'answer', survey_uuid: 'survey' });
  backend.data.insert('survey_answers', record('survey_answers', { uuid: 'answer', answer: JSON.stringify([uuid]) }));
  const tablet = await logIn();
  await tablet.get(SurveyAnswerAttachmentService).synchronizeOneWayP();
  expect(await tablet.get(SurveyAnswerAttachmentService).getSurveyAnswerAttachments('answer')).toMatchObject([
    { uuid },
  ]);
  await expectPhoto(tablet, SurveyAnswerAttachmentService, uuid);

  const manager = await logIn('stores-manager.quorvane');
  const representative = backend.data.table('users').where('username', 'stores.quorvane')[0];
  const visit = { id: 7, uuid: 'visit', owner_id: representative.id, status_id: VisitStatus.IN_PROGRESS };
  const response = { uuid: 'response', survey_id: 1, respondable_id: 7, respondable_type: modelType('Visit') };
  await save(manager, 'visits', visit);
  await save(manager, 'calendar_events', { uuid: 'event', eventable_uuid: 'visit', start: `${DAY} 12:00:00` });
  await save(manager, 'surveys', { id: 1, uuid: 'survey', sfa_store_types_ids: '[3]' });
  await save(manager, 'survey_questions', { id: 2, uuid: 'question', type_id: SurveyQuestionType.ATTACHMENT });
  await save(manager, 'survey_responses', response);
  await save(manager, 'survey_answers', { uuid: 'answer', survey_question_id: 2, survey_response_uuid: 'response' });
  const service = manager.get(StoreSurveyAnswerAttachmentService);
  expect(await service.downloadWhiteList()).toEqual(['answer']);
  await save(manager, 'visits', { ...visit, status_id: VisitStatus.COMPLETED });
  expect(await service.downloadWhiteList()).toEqual([]);

  await service.synchronizeOneWayP();
  expect(await service.findLocalP()).toEqual([]);
  await service.syncOneWayRemoteDataByVisit(7);
  expect(await service.findLocalP()).toMatchObject([{ uuid, related_model_uuid: 'answer' }]);
});

it('goes on where it was with the photos of stores, although the device keeps none of them', async () => {
  const uuid = await takePhoto(SurveyAnswerAttachmentService, { related_model_uuid: 'answer', survey_uuid: 'survey' });
  backend.data.insert('survey_answers', record('survey_answers', { uuid: 'answer', answer: JSON.stringify([uuid]) }));
  const tablet = await logIn();
  const service = tablet.get(StoreSurveyAnswerAttachmentService);
  const read = vi.spyOn(service, 'findRemoteByUser');
  for (let run = 0; run < 2; run++) await service.synchronizeP();
  expect(await service.findLocalP()).toEqual([]);
  expect(read.mock.calls.map(([{ sinceDate }]) => sinceDate.slice(0, 10))).toEqual([
    environment.synchronization.initialDate.slice(0, 10),
    DAY,
  ]);
});
