import { runInInjectionContext, type Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere } from '../../../../testing/local-rows';
import { OpportunityClassification, OpportunityStatus } from '../../../database/entities/opportunities/opportunity';
import { AccountOpportunityPhaseService } from '../../../services/accounts/account-opportunity-phase.service';
import { OpportunityService } from '../../../services/opportunities/opportunity.service';
import { PickerService } from '../../../shared/pickers/picker.service';
import { OpportunityDetailPage } from './opportunity-detail.page';
import { PHASES } from './phases';

/**
 * Fills every field that the page requires, so a test makes it incomplete by overriding a single
 * one.
 */
const DEAL = {
  ...{ id: 5, uuid: 'deal', name: 'Bridge', account_id: 1, type_id: 7220001, planned_closing_date: '2026-05-01' },
  ...{ currency_id: 1, estimated_yearly_value: 20_000, commercial_probability_percentage: 10, ibp_demand_plan_id: 1 },
  status_id: OpportunityStatus.OPEN,
};
/**
 * The fourth phase, whose probability of 50 the first test expects; it is taken by position, so a
 * new order of PHASES changes it.
 */
const [, , , PROPOSAL] = PHASES;

let device: Device;
let app: Injector;
/** What the user answers in the next modal. */
let answer: object | undefined;
/** What the modal was opened with. */
let offered: unknown;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const open = async (_: unknown, inputs: unknown) => {
    offered = inputs;
    return answer;
  };
  device = new Device(createBackend({ empty: true }), [{ provide: PickerService, useValue: { open } }]);
  app = await device.logIn('coatings.quorvane');
  // No answer is the default: the page then takes the modal as dismissed and stores nothing.
  answer = undefined;
});
afterEach(() => device.end());

async function show(values: object = {}) {
  await keepHere(app, 'opportunities', [{ ...DEAL, ...values }]);
  // The page injects its services in field initialisers and creates an effect, both of which need
  // an injection context.
  const page = runInInjectionContext(app, () => new OpportunityDetailPage());
  // The parts that its template uses.
  const { editor, enter, actions } = page as unknown as {
    editor: OpportunityDetailPage['editor'];
    enter: OpportunityDetailPage['enter'];
    actions: OpportunityDetailPage['actions'];
  };
  // Its own address names none.
  await vi.waitFor(() => expect(editor.state()).toBe('missing'));
  // Comes after the wait, so that the load without a uuid, started by the page's own effect, has
  // ended and cannot replace this record.
  await editor.load('deal');
  const tap = (label: string) =>
    actions()
      .find((action) => action.label === `opportunities.${label}`)!
      .run();
  // Taken off the page, enter would lose its this; the actions signal and the arrow functions
  // behind tap do not need binding.
  return { editor, enter: enter.bind(page), actions, tap };
}
const stored = () => app.get(OpportunityService).findOneLocalP({ uuid: 'deal' });

it('enters a phase while the rest is being typed, which waits for a save that may refuse it', async () => {
  const { editor, enter } = await show();
  editor.edit();
  // Each value has its part: the empty name must block the save, 99 must give way to the phase's
  // 50, and 30,000 must stay typed but not stored.
  editor.merge({ name: '', commercial_probability_percentage: 99, estimated_yearly_value: 30_000 });
  await enter(PROPOSAL);
  const entered = { phase_id: PROPOSAL.id, commercial_probability_percentage: 50 };
  expect(await stored()).toMatchObject({ ...entered, name: 'Bridge', estimated_yearly_value: 20_000 });
  expect(editor.record()).toMatchObject({ ...entered, name: '', estimated_yearly_value: 30_000 });
  expect(await app.get(AccountOpportunityPhaseService).history(5)).toMatchObject([{ phase_id: PROPOSAL.id }]);
  // The phase is stored by now, yet the save is still refused for the empty name.
  expect(await editor.save()).toBe('incomplete');
});

it.each([
  ['A contract, which hides it,', OpportunityClassification.TEMPORARY_CONTRACT_PROJECT, false],
  ['Continuous business', OpportunityClassification.CONTINUOUS, true],
])('%s (%i) lacks a yearly value: %s', async (_, opportunity_classification_id, isMissing) => {
  const { editor } = await show({ estimated_yearly_value: null, opportunity_classification_id });
  expect(editor.missingFields().includes('estimated_yearly_value')).toBe(isMissing);
});

it('is lost for a reason to one of its competitors, and reopened without either', async () => {
  await keepHere(app, 'competitors', [
    { id: 3, name: 'Dulcora' },
    { id: 4, name: 'Kemsol' },
  ]);
  const { actions, tap } = await show({ competitors_ids: '[3]' });
  // Tapped until the competitors have been read, as the modal gets whatever is there at the time.
  // With no answer set, each tap leaves the opportunity open, which the check after it confirms.
  await vi.waitFor(async () => {
    await tap('closeAsLost');
    // Arrays must match in length here, so this also proves that Kemsol, which the deal does not
    // name, is left out.
    expect(offered).toMatchObject({ competitors: [{ name: 'Dulcora' }] });
  });
  expect(await stored()).toMatchObject({ status_id: OpportunityStatus.OPEN });

  const reason = { close_reason_id: 7330001, close_reason: 'Price', lost_to_competitor_id: 3 };
  answer = reason;
  await tap('closeAsLost');
  expect(await stored()).toMatchObject({ ...reason, status_id: OpportunityStatus.CLOSED_AS_LOST });
  expect(actions().map(({ label }) => label)).toEqual(['opportunities.reopen']);

  await tap('reopen');
  const emptied = { close_reason_id: null, close_reason: null, lost_to_competitor_id: null };
  expect(await stored()).toMatchObject({ ...emptied, status_id: OpportunityStatus.OPEN });
});
