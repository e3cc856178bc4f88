/*
 * Runs the new visit form against a development back end and checks which planned visit it
 * proposes and what it reports on closing. Before each test a user logs in, and an account, three
 * campaigns that target it and their planned visits are kept on the device. No template is
 * rendered: a test constructs the modal, replaces its inputs, calls ngOnInit by hand, and then
 * fills in and saves the form.
 */
import { ElementRef, runInInjectionContext, type Injector } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { CampaignStatus } from '../../database/entities/campaigns/campaign';
import type { EditedCopy } from '../pages/edited-copy';
import { NewVisitModal } from './new-visit.modal';

/**
 * The fields these tests read or fill in. The form is a protected member and its own record type
 * is not exported, hence the casts to this one.
 */
interface Typed {
  subject: string;
  location: string;
  description: string;
  activity_type_ids: string;
  account_id: number | null;
  campaign_visit_id?: number | null;
}

/**
 * Shared by the tests, so it is reset before each; otherwise a call from an earlier test could
 * satisfy a later expectation.
 */
const dismiss = vi.fn();
let backend: Backend;
let device: Device;
let app: Injector;
/**
 * Id of the one visit that campaign 1 plans, known once the back end has inserted it.
 */
let only: number;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  dismiss.mockReset();
  backend = createBackend({ empty: true });
  device = new Device(backend, [
    { provide: ElementRef, useValue: { nativeElement: { closest: () => ({ dismiss }) } } },
    { provide: TranslateService, useValue: { instant: (key: string) => key } },
  ]);
  app = await device.logIn('rep.quorvane');
  await keepHere(app, 'accounts', [{ id: 5, name: 'Painter' }]);
  await keepHere(app, 'campaigns', [1, 2, 3].map((id) => ({ id, status_id: CampaignStatus.ACTIVE }))); // prettier-ignore
  await keepHere(app, 'campaign_targets', [1, 2, 3].map((id) => ({ id, campaign_id: id, targetable_id: 5 }))); // prettier-ignore
  // The first campaign plans one visit, the second two.
  const planned = [1, 2, 2].map((campaign_id) => backend.data.insert('campaign_visits', { campaign_id }));
  // The local rows take the ids that the back end gave, so the id that the form sends names a row
  // that exists there too.
  await keepHere(app, 'campaign_visits', planned.map(({ id, campaign_id }) => ({ id, campaign_id }))); // prettier-ignore
  only = planned[0].id;
});
afterEach(() => device.end());

it.each([
  ['its only visit', 1, true, false],
  ['none of several', 2, false, true],
  ['no visit where it plans none', 3, false, true],
])('a visit for a campaign takes %s', async (_, campaign, isChosen, isWithoutLink) => {
  const modal = runInInjectionContext(app, () => new NewVisitModal());
  // Signal inputs are read by calling them, so plain functions can take their place. They must be
  // there before ngOnInit, which reads both.
  Object.assign(modal, { accountId: () => 5, campaignId: () => campaign });
  await modal.ngOnInit();
  const { form } = modal as unknown as { form: EditedCopy<Typed> };
  expect([form.record().subject, form.record().campaign_visit_id, form.isChanged()]).toEqual([
    'Painter',
    isChosen ? only : undefined,
    false,
  ]);
  // The required fields that are still empty: the account kept here has no address, so no location
  // was proposed either.
  form.merge({ location: 'Bridge 1', description: 'Cards', activity_type_ids: '[360001]' });
  await form.save();
  expect(dismiss).toHaveBeenCalledWith({ createSucceed: true, isWithoutLink });
  // The form sends no campaign id of its own. The campaign on the stored row follows from the
  // planned visit, so it is null where none was chosen.
  expect(backend.data.rows('visits')).toMatchObject([{ primary_campaign_id: isChosen ? campaign : null }]);
});

it('a visit to another account than the given one is none of its campaign', async () => {
  const modal = runInInjectionContext(app, () => new NewVisitModal());
  Object.assign(modal, { accountId: () => 5, campaignId: () => 3 });
  await modal.ngOnInit();
  const { form } = modal as unknown as { form: EditedCopy<Typed> };
  // Account 6 is not the given account 5, so the missing link is not reported, although no planned
  // visit was chosen.
  form.merge({ account_id: 6, location: 'Bridge 1', description: 'Cards', activity_type_ids: '[360001]' });
  await form.save();
  expect(dismiss).toHaveBeenCalledWith({ createSucceed: true, isWithoutLink: false });
});
