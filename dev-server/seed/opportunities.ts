/*
 * Gives a representative a set of competitors and up to 21 opportunities, one for each of the
 * first accounts. Nearly every choice follows from the place of the account in the list through
 * remainders, so the mix of phases and outcomes is the same at each run. The competitors are added
 * first because the opportunities store their ids. Each opportunity is then followed by one row
 * for every phase it has reached.
 */
import { OpportunityClassification, OpportunityStatus } from '../../src/database/entities/opportunities/opportunity';
import type { NewRow } from './accounts';
import type { NewRows } from './new-rows';

const { CLOSED_AS_LOST, CLOSED_AS_WON, OPEN } = OpportunityStatus;

/**
 * More than two names are needed: an opportunity lists its rival and the one two places further
 * on, which must differ.
 */
const COMPETITORS = ['Dulcora', 'Farbwerk', 'Northern Coatings', 'Kemsol', 'Vernissa', 'Lakmar'];
const NAMES = [
  'New coating line',
  'Repaint of the fleet',
  'Switch to water-borne',
  'Framework contract',
  'Trial on steel',
];

/** Each representative has competitors of his own. */
const competitors = (rows: NewRows, owner_id: number): NewRow[] =>
  COMPETITORS.map((name) =>
    rows.add('competitors', {
      owner_id,
      name,
      status_id: 1,
      country_id: 152,
      visible_for_ids: [1],
      business_area_id: 1,
    }),
  );

/** Opportunities of a representative in every phase, some won, some lost, with the phases that they went through. */
export function opportunities(rows: NewRows, owner: number, projects: NewRow[], accounts: NewRow[]): void {
  // When there are accounts, the projects must not be empty: the first account, at place 0,
  // already takes one.
  const { random, time } = rows;
  const competing = competitors(rows, owner);
  // Twenty-one accounts fill each of the seven phases three times. A shorter list gives fewer
  // opportunities.
  for (const [place, account] of accounts.slice(0, 21).entries()) {
    // Runs from 0 to 6, which takes the technical probability from 50 to 92 and the commercial one
    // from 30 to 90.
    const phase = place % 7;
    // Closes places 9 and 19, whatever their phase. Their closing date lies 20 days back, while an
    // open one at place 2 is planned 40 days ahead.
    const isClosed = place % 10 === 9;
    // Of the two closed ones, place 19 is lost and place 9 is won.
    const isLost = isClosed && place % 20 === 19;
    const isContract = place % 3 === 0;
    const rival = competing[place % competing.length].id;
    const opportunity = rows.add('opportunities', {
      owner_id: account['owner_id'],
      created_by_id: account['owner_id'],
      account_id: account.id,
      project_id: isContract ? projects[place % projects.length].id : null,
      name: `${NAMES[place % NAMES.length]}, ${account['name']}`,
      type_id: place % 8 === 7 ? 7220002 : 7220001,
      phase_id: 7210001 + phase,
      planned_closing_date: time.day(isClosed ? 20 : -30 - place * 5),
      opportunity_classification_id: isContract
        ? OpportunityClassification.TEMPORARY_CONTRACT_PROJECT
        : OpportunityClassification.CONTINUOUS,
      currency_id: account['currency_id'],
      technical_probability_percentage: 50 + phase * 7,
      commercial_probability_percentage: 30 + phase * 10,
      estimated_yearly_value: random.between(5, 300) * 1000,
      estimated_yearly_volume: random.between(1, 60) * 100,
      volume_unit_id: 7270001,
      market_segment_level_1_id: random.between(7260001, 7260005),
      description: 'Asked for at the last visit.',
      competitor_brand_id: rival,
      competitors_ids: [rival, competing[(place + 2) % competing.length].id],
      sales_method_id: random.between(7250001, 7250003),
      ibp_demand_plan_id: random.between(7280001, 7280003),
      status_id: isLost ? CLOSED_AS_LOST : isClosed ? CLOSED_AS_WON : OPEN,
      close_reason_id: isClosed ? 7330002 : null,
      close_reason: isClosed ? 'Quality' : null,
      lost_to_competitor_id: isLost ? rival : null,
      year_1_percentage: 40,
      year_2_percentage: 60,
      sub_bu_owner_id: 8920001,
      function_id: random.between(7290001, 7290005),
      chemistry_id: random.between(7300001, 7300005),
      solvent_technology_id: random.between(7310001, 7310004),
      curing_technology_id: random.between(7320001, 7320004),
    });
    // The phase itself is included, so an opportunity in the first phase has one row too.
    for (let step = 0; step <= phase; step++) {
      const values = {
        owner_id: account['owner_id'],
        account_opportunity_id: opportunity.id,
        phase_id: 7210001 + step,
      };
      // The age makes the steps follow each other ten days apart: in phase 2 they date from 25, 15
      // and 5 days ago.
      rows.add('account_opportunity_phases', values, 10 * (phase - step) + 5);
    }
  }
}
