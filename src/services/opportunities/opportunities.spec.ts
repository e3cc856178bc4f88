import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { AccountOpportunityPhaseId } from '../../database/entities/accounts/account-opportunity-phase';
import { AccountOpportunityPhaseService } from '../accounts/account-opportunity-phase.service';
import { OPPORTUNITY_RELATIONS, OpportunityService } from './opportunity.service';

let backend: Backend;
let device: Device;
let app: Injector;
let opportunities: OpportunityService;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  backend = createBackend({ empty: true });
  device = new Device(backend);
  app = await device.logIn('rep.quorvane');
  opportunities = app.get(OpportunityService);
});
afterEach(() => device.end());

it.each([
  ['[3,7]', [3, 7]],
  [null, null],
  ['', null],
  ['3 and 7', 'as it was'],
])('sends the competitors %j as %j', async (competitors_ids, sent) => {
  backend.data.load('opportunities', [{ uuid: 'deal', competitors_ids: 'as it was' }]);
  await opportunities.upsertLocalP({ uuid: 'deal', name: 'Bridge', competitors_ids });
  expect(await opportunities.push('deal')).toBe('sent');
  expect(backend.data.row('opportunities', 'deal')).toMatchObject({ name: 'Bridge', competitors_ids: sent });
  expect(await opportunities.findOneLocalP({ uuid: 'deal' })).toMatchObject({ competitors_ids });
});

it('goes through phases, each noted in its history or not entered at all', async () => {
  const { ANALYZE, PROPOSAL } = AccountOpportunityPhaseId;
  const phases = app.get(AccountOpportunityPhaseService);
  await keepHere(app, 'accounts', [{ id: 1, name: 'Builder' }]);
  await keepHere(app, 'std_list_items', [{ id: ANALYZE, type: 'SelectionOpportunityPhase', value: 'Analyze' }]);
  await keepHere(app, 'opportunities', [{ id: 5, uuid: 'deal', account_id: 1, name: 'Bridge', phase_id: null }]);
  await keepHere(app, 'account_opportunity_phases', [
    { id: 2, account_opportunity_id: 5, phase_id: ANALYZE, created_at: '2024-05-03 10:00:00' },
    { id: 1, account_opportunity_id: 5, phase_id: PROPOSAL, created_at: '2024-05-02 10:00:00' },
    { id: 3, account_opportunity_id: 6, phase_id: PROPOSAL },
  ]);
  const read = () => opportunities.findOneLocalP({ uuid: 'deal' }, OPPORTUNITY_RELATIONS);

  await phases.enter({ uuid: 'deal', phase_id: ANALYZE }, 5);
  expect(await read()).toMatchObject({ name: 'Bridge', account_name: 'Builder', phase_value: 'Analyze' });
  await expect(phases.enter({ uuid: 'deal', phase_id: PROPOSAL }, null as never)).rejects.toThrow();
  expect(await read()).toMatchObject({ phase_id: ANALYZE });
  // A phase without its list item has no text.
  expect((await phases.history(5)).map(({ phase_value }) => phase_value)).toEqual([null, 'Analyze', 'Analyze']);
});
