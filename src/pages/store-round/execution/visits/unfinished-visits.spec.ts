import { afterEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere } from '../../../../../testing/local-rows';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { AttachmentType } from '../../../../database/entities/system/attachment';
import { VisitStatus } from '../../../../database/entities/visits/visit';
import { modelType } from '../../../../services/system/model-type';
import { addDays } from '../../../../shared/ui/week-days';
import { UnfinishedVisitsService } from './unfinished-visits.service';

const { IN_PROGRESS, PLANNED } = VisitStatus;
const device = new Device(createBackend({ empty: true }));
afterEach(() => device.end());

it('finds the visits of the last week that only lack their check-out, the oldest first', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const app = await device.logIn('stores.quorvane');
  const gone = { deleted_at: '2024-05-02 00:00:00' };
  const zeros = { checkout_datetime: '0000-00-00 00:00:00' };
  const visits: [string, { day?: number; visit?: object; photo?: object | null; response?: object }][] = [
    ['today', {}],
    ['a week ago, with a time that was never taken', { day: -7, visit: zeros }],
    ['eight days ago', { day: -8 }],
    ['tomorrow', { day: 1 }],
    ['checked out', { visit: { checkout_datetime: '2024-05-01 13:00:00' } }],
    ['outside any plan', { visit: { visit_plan_uuid: null } }],
    ['without a photo', { photo: null }],
    ['with a deleted photo', { photo: gone }],
    ['with half a survey', { response: { complete: 0 } }],
    ['with the survey of another type', { response: { survey_id: 2 } }],
    ['at a store that is gone', { visit: { account_id: 8, status_id: PLANNED } }],
    ['begun at a store that is gone', { day: -1, visit: { account_id: 8, status_id: IN_PROGRESS } }],
  ];
  const ids = visits.map((_, place) => place + 1);
  const types = (...list: number[]) => ({ sfa_store_types_ids: JSON.stringify(list) });
  await keepHere(app, 'surveys', [{ id: 1, ...types(950001) }, { id: 2, ...types(950002) }]); // prettier-ignore
  await keepHere(app, 'accounts', [{ id: 7, store_type_id: 950001 }, { id: 8, store_type_id: 950001, ...gone }]); // prettier-ignore
  await keepHere(app, 'visits', ids.map((id, i) => ({ id, account_id: 7, visit_plan_uuid: 'plan', location: visits[i][0], ...visits[i][1].visit }))); // prettier-ignore
  await keepHere(
    app,
    'calendar_events',
    ids.map((id, i) => ({
      id,
      eventable_uuid: `visits-${id}`,
      start: `${addDays(DateTimeHelper.localSqlDateString(), visits[i][1].day ?? 0)} 12:00:00`,
    })),
  );
  await keepHere(
    app,
    'attachments',
    ids.flatMap((id, i) => {
      const { photo = {} } = visits[i][1];
      return photo ? { id, related_model_uuid: `visits-${id}`, type_id: AttachmentType.PHOTO, ...photo } : [];
    }),
  );
  await keepHere(
    app,
    'survey_responses',
    ids.map((id, i) => ({
      id,
      survey_id: 1,
      respondable_id: id,
      respondable_type: modelType('Visit'),
      complete: 1,
      ...visits[i][1].response,
    })),
  );
  const found = await app.get(UnfinishedVisitsService).find();
  expect(found.map(({ location }) => location)).toEqual([
    'a week ago, with a time that was never taken',
    'begun at a store that is gone',
    'today',
  ]);
});
