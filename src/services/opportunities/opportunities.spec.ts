import type { Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { keepHere } from '../../../testing/local-rows';
import { AccountOpportunityPhaseId } from '../../database/entities/accounts/account-opportunity-phase';
import { AccountOpportunityPhaseService } from '../accounts/account-opportunity-phase.service';
import { OpportunityService } from './opportunity.service';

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

it('shows an opportunity with what it refers to, and the phases that it went through', async () => {
  const { ANALYZE, PROPOSAL } = AccountOpportunityPhaseId;
  const type = 'SelectionOpportunityPhase';
  await keepHere(app, 'accounts', [{ id: 1, name: 'Builder' }]);
  await keepHere(app, 'users', [{ id: 2, fullname: 'Ann' }]);
  await opportunities.upsertLocalP([{ uuid: 'deal', account_id: 1, phase_id: ANALYZE, owner_id: 2 }]);
  await keepHere(app, 'std_list_items', [
    { id: ANALYZE, type, value: 'Analyze' },
    { id: PROPOSAL, type, value: 'Proposal' },
    { id: 7220002, type: 'SelectionOpportunityType', value: 'Risk' },
  ]);
  await keepHere(app, 'account_opportunity_phases', [
    { id: 1, account_opportunity_id: 5, phase_id: ANALYZE },
    { id: 2, account_opportunity_id: 5, phase_id: PROPOSAL },
    { id: 3, account_opportunity_id: 6, phase_id: PROPOSAL },
  ]);
  const shown = { account_name: 'Builder', phase_value: 'Analyze', owner_fullname: 'Ann', project_name: null };
  expect(await opportunities.findOpportunityByUuidP('deal')).toMatchObject(shown);
  expect(await opportunities.findOpportunityByUuidP('unknown')).toBeNull();
  const phases = await app.get(AccountOpportunityPhaseService).getAccountOpportunityPhasesHistoric(5);
  expect(phases).toMatchObject([{ phase_value: 'Analyze' }, { phase_value: 'Proposal' }]);
  expect(await opportunities.getOpportunityStdLists()).toMatchObject({
    SelectionOpportunityType: [{ value: 'Risk' }],
    SelectionOpportunityClassification: [],
  });
});

it('may be saved once everything needed is there, be it 0', () => {
  const complete = {
    type_id: 1,
    planned_closing_date: '2024-05-01',
    name: '',
    currency_id: 1,
    estimated_yearly_value: 0,
    commercial_probability_percentage: 0,
    ibp_demand_plan_id: 1,
  };
  expect(opportunities.validate(complete)).toBe(true);
  for (const name of Object.keys(complete)) expect(opportunities.validate({ ...complete, [name]: null })).toBe(false);
});
