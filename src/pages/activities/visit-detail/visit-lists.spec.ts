import { DOCUMENT, runInInjectionContext, type Injector } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere } from '../../../../testing/local-rows';
import { DatabaseService } from '../../../database/database.service';
import { CampaignStatus } from '../../../database/entities/campaigns/campaign';
import { modelType } from '../../../services/system/model-type';
import type { RelatedList } from '../../../shared/lists/related-list.component';
import { PickerService } from '../../../shared/pickers/picker.service';
import { taskList } from '../../../shared/tasks/task-list';
import { attendeeList } from './attendee-list';
import { campaignList } from './campaign-list';
import { distributionList, pricingList } from './store-check-lists';
import { surveyList } from './survey-list';

const deleted_at = '2024-05-01 10:00:00';
const [SENT, NEW] = [
  { uuid: 'sent', id: 5 },
  { uuid: 'new', id: null },
];

let device: Device;
let app: Injector;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }), [
    { provide: DOCUMENT, useValue: new EventTarget() },
    { provide: PickerService, useValue: {} },
    { provide: TranslateService, useValue: { instant: (key: string) => key } },
  ]);
  app = await device.logIn('coatings.quorvane');
});
afterEach(() => device.end());

/** What the first column shows of each row. */
async function shown(list: () => RelatedList<typeof SENT | typeof NEW>, visit: typeof SENT | typeof NEW) {
  const { read, columns } = runInInjectionContext(app, list);
  return (await read(visit)).map((row) => columns[0].value(row));
}

it('show only what belongs to the visit and still exists', async () => {
  const user = { attendable_type: modelType('User'), targetable_type: modelType('Visit') };
  await keepHere(app, 'users', [
    { id: 71, fullname: 'Ann' },
    { id: 72, fullname: 'Bob' },
  ]);
  await keepHere(app, 'attendees', [
    { ...user, targetable_uuid: 'sent', targetable_id: 5, attendable_id: 71 },
    { ...user, targetable_uuid: 'sent', targetable_id: 5, attendable_id: 72, deleted_at },
    { ...user, targetable_uuid: 'new', attendable_id: 72 },
    { ...user, targetable_uuid: 'another new one', attendable_id: 71 },
  ]);
  await keepHere(app, 'surveys', [
    { id: 1, title: 'Shelf' },
    { id: 2, title: 'Gone', deleted_at },
  ]);
  const { ACTIVE, PLANNED } = CampaignStatus;
  await keepHere(app, 'std_list_items', [{ id: ACTIVE }, { id: PLANNED }]);
  await keepHere(app, 'campaigns', [
    { id: 1, name: 'Spring', status_id: ACTIVE },
    { id: 2, name: 'Winter', status_id: PLANNED },
    { id: 3, name: 'Gone', status_id: ACTIVE, deleted_at },
  ]);
  await app
    .get(DatabaseService)
    .run([
      { sql: 'INSERT INTO visit_surveys(visit_id, survey_id) VALUES (5, 1), (5, 2), (5, 3)' },
      { sql: 'INSERT INTO visit_campaigns(visit_id, campaign_id) VALUES (5, 1), (5, 2), (5, 3)' },
    ]);
  await keepHere(app, 'products', [{ id: 9, name: 'Primer', native_name: 'Podkład' }]);
  for (const kind of ['distribution_survey', 'pricing_survey']) {
    await keepHere(app, `${kind}s`, [
      { id: 1, visit_id: 5 },
      { id: 2, visit_id: 5, deleted_at },
      { id: 3, visit_id: 6 },
    ]);
    await keepHere(app, `${kind}_items`, [
      ...[1, 2, 3].map((id) => ({ [`${kind}_id`]: id, product_id: 9 })),
      { [`${kind}_id`]: 1, product_id: 9, deleted_at },
    ]);
  }

  expect(await shown(attendeeList, SENT)).toEqual(['Ann']);
  expect(await shown(surveyList, SENT)).toEqual(['Shelf']);
  expect(await shown(campaignList, SENT)).toEqual(['Spring']);
  expect(await shown(distributionList, SENT)).toEqual(['Primer']);
  expect(await shown(pricingList, SENT)).toEqual(['Podkład']);

  // Without an id of the back end it must not show what belongs to all other such visits.
  expect(await shown(attendeeList, NEW)).toEqual(['Bob']);
  for (const list of [surveyList, campaignList, distributionList, pricingList, () => taskList('Visit')]) {
    expect(await shown(list, NEW)).toEqual([]);
  }
});
