import type { Injector, Type } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import type { ReadyUser } from '../../../dev-server/ready-users';
import type { Row } from '../../../dev-server/table';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { record } from '../../../testing/records';
import { DatabaseService } from '../../database/database.service';
import type { Survey } from '../../database/entities/surveys/survey';
import type { SyncableEntity } from '../../database/entity';
import { entityClassOf } from '../../database/tables';
import type { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { AccountStoreService } from '../accounts/account-store.service';
import { modelType } from '../system/model-type';
import { MyVisitsService } from '../visits/my-visits.service';
import { StoreSurveyService } from './store-survey.service';
import { StoreSurveyQuestionService } from './store-survey-question.service';
import { SurveyQuestionService } from './survey-question.service';
import { SurveySectionService } from './survey-section.service';
import { MySurveyService } from './my-survey.service';
import { SurveyService } from './survey.service';
import { DistributionSurveyItemService } from '../visits/distribution-survey-item.service';
import { PricingSurveyItemService } from '../visits/pricing-survey-item.service';
import { VisitSurveyService } from '../visits/visit-survey.service';

type Service = Type<BaseRemoteModelService<SyncableEntity>>;

let backend: Backend;
let device: Device;

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ scale: 0.1 });
  device = new Device(backend);
});
afterEach(() => device.end());

const logIn = (username: ReadyUser): Promise<Injector> => device.logIn(username);
const uuids = (rows: readonly { uuid: string }[]) => rows.map(({ uuid }) => uuid).sort();

async function here(app: Injector, table: string): Promise<unknown[]> {
  return (await app.get(DatabaseService).rows({ sql: `SELECT uuid FROM ${table} ORDER BY uuid` })).flat();
}

it('reads the surveys of the visits here and links the two once', async () => {
  const app = await logIn('coatings.quorvane');
  const [visits, surveys, links] = [app.get(MyVisitsService), app.get(SurveyService), app.get(VisitSurveyService)];
  await visits.synchronizeOneWayP();
  await surveys.synchronizeOneWayP();
  const pairs = await links.findLocalP({});
  expect(pairs.length).toBeGreaterThan((await surveys.findLocalP()).length);
  const [{ visit_id, survey_id }] = pairs;
  const [survey] = backend.data.table('surveys').where('id', survey_id);
  expect(await links.getSurveysByVisit(visit_id!)).toContainEqual(
    expect.objectContaining({ survey_id, survey_title: survey['title'] }),
  );

  backend.data.change('surveys', survey.uuid, { title: 'New' });
  await surveys.synchronizeOneWayP();
  expect(await surveys.getSurveyByIdP(survey.id)).toMatchObject({ title: 'New' });
  expect(await links.findLocalP({})).toEqual(pairs);

  await app.get(SurveyQuestionService).synchronizeOneWayP();
  const known = new Set((await surveys.findLocalP()).map(({ id }) => id));
  const asked = backend.data.rows('survey_questions').filter((row) => known.has(row['survey_id'] as number));
  expect(await here(app, 'survey_questions')).toEqual(uuids(asked));
});

it('reads all surveys of a user with their questions, in the order in which they are asked', async () => {
  const app = await logIn('planner.sfa');
  const surveys = app.get(MySurveyService);
  await surveys.synchronizeOneWayP();
  const [{ id }] = await surveys.findLocalP();
  const questions = backend.data.table('survey_questions').where('survey_id', id);
  const [first, ...others] = questions;
  backend.data.change('survey_questions', first.uuid, { sort_order: 99 });
  await surveys.synchronizeOneWayP();
  await app
    .get(DatabaseService)
    .getRepository(entityClassOf('survey_sections'))
    .save([...backend.data.table('survey_sections').where('survey_id', id)]);
  const section = (row: Row) => row['survey_section_id'];
  const inSection = others.filter((row) => section(row) === section(first));
  const expected = [...inSection, first, ...others.filter((row) => section(row) !== section(first))];
  const asked = await app.get(SurveyQuestionService).findSurveyQuestions(id!);
  expect(asked.map(({ uuid }) => uuid)).toEqual(expected.map(({ uuid }) => uuid));
});

it('reads the surveys of stores and finds that of a store by its whole type', async () => {
  const app = await logIn('stores.quorvane');
  const surveys = app.get(StoreSurveyService);
  await surveys.synchronizeOneWayP();
  const read = await surveys.findLocalP();
  expect(read.length).toBeGreaterThan(0);
  expect(read.every((survey) => survey.store_type_ids)).toBe(true);
  for (const type of [StoreSurveyQuestionService, SurveySectionService] as Service[]) {
    const service = app.get(type);
    await service.synchronizeOneWayP();
    const table = service.getTableName();
    const ofSurveys = backend.data.rows(table).filter((row) => read.some(({ id }) => id === row['survey_id']));
    expect(await here(app, table)).toEqual(uuids(ofSurveys));
  }

  await surveys.deleteLocalP(read);
  const survey = (uuid: string, types: unknown, values: Partial<Survey> = {}) =>
    record('surveys', { uuid, sfa_store_types_ids: types, ...values });
  await surveys.upsertLocalP([
    survey('others', [11, 21]),
    survey('deleted', [1], { deleted_at: '2024-05-01 10:00:00' }),
    survey('plain', []),
    survey('right', '["7","1"]'),
  ]);
  const stores = app.get(AccountStoreService);
  expect(await stores.getSurveyByAccount({ store_type_id: 1 })).toMatchObject({ uuid: 'right' });
  expect(await stores.getSurveyByAccount({ store_type_id: 2 })).toBeNull();
  expect(await stores.getSurveyByAccount({ store_type_id: null })).toBeNull();
});

it('asks the newest survey of a store that goes on, unless the visit has begun another', async () => {
  const app = await logIn('stores.quorvane');
  const surveys = [{ id: 1, active: 1 }, { id: 2, active: 0 }, { id: 3, active: 1 }, { id: 4, active: 0 }]; // prettier-ignore
  await keepHere(app, 'surveys', surveys.map((row) => ({ ...row, sfa_store_types_ids: '[950001]' }))); // prettier-ignore
  const response = { respondable_type: modelType('Visit') };
  await keepHere(app, 'survey_responses', [
    { ...response, id: 1, respondable_id: 71, survey_id: 2, complete: 0 },
    // Two devices, of which one did not know the new survey yet.
    { ...response, id: 2, respondable_id: 72, survey_id: 2, complete: 1 },
    { ...response, id: 3, respondable_id: 72, survey_id: 3, complete: 0 },
  ]);
  const stores = app.get(AccountStoreService);
  const asked = async (visit: number | null, store_type_id = 950001) =>
    (await stores.getSurveyByAccount({ store_type_id }, visit))?.id;
  expect([await asked(null), await asked(70), await asked(71), await asked(72)]).toEqual([3, 3, 2, 2]);
  // The store got another type since.
  expect([await asked(70, 950002), await asked(71, 950002)]).toEqual([undefined, 2]);
  await keepHere(app, 'surveys', [1, 3].map((id) => ({ id, active: 0, sfa_store_types_ids: '[950001]' }))); // prettier-ignore
  expect(await asked(null)).toBe(4);
});

it('reads the lines of the checks that came with visits', async () => {
  const app = await logIn('coatings.quorvane');
  await app.get(MyVisitsService).synchronizeOneWayP();
  for (const [service, parent] of [
    [DistributionSurveyItemService as Service, 'distribution_survey'],
    [PricingSurveyItemService as Service, 'pricing_survey'],
  ] as const) {
    await app.get(service).synchronizeOneWayP();
    const headers = await here(app, `${parent}s`);
    const lines = backend.data
      .rows(`${parent}_items`)
      .filter((line) => headers.includes(backend.data.table(`${parent}s`).where('id', line[`${parent}_id`])[0]?.uuid));
    expect(lines.length).toBeGreaterThan(0);
    expect(await here(app, `${parent}_items`)).toEqual(uuids(lines));
  }
});
