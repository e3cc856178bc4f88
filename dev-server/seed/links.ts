/*
 * Builds the rows of several linking tables in one object, keyed by table name, from the accounts
 * that each user owns. The caller passes these portfolios by owner id, and slices of them decide
 * who shares, groups or takes over which accounts. Small helpers fill in the uuid and dates and
 * look up a portfolio. Nothing is added to a store here; the object is the whole result.
 */
import { RelationshipTypeName } from '../../src/database/entities/accounts/relationship-type';
import { Country } from '../../src/database/entities/system/standard-list-item';
import { modelType } from '../../src/services/system/model-type';
import type { RowValues } from '../table';
import type { NewRow } from './accounts';
import { Random } from './random';
import type { SeedTime } from './seed-time';
import { COLLEAGUE_SFA, MANAGER_SFA, PLANNER_SFA, REP_QUORVANE, REP_SFA, SFA_DIRECTOR, TELESALES_SFA } from './people';

type Rows = Record<string, (RowValues & { uuid: string })[]>;

/** What ties accounts to each other and to the people who work on them. */
export function links(random: Random, time: SeedTime, portfolios: Map<number, NewRow[]>): Rows {
  // The given values are spread last, so they win over the generated uuid and dates. Only rows
  // that pass an id have one.
  const row = (values: RowValues, from = random) => ({
    uuid: from.uuid(),
    ...time.written(from.between(1, 400)),
    ...values,
  });
  // A generator with its own fixed seed. Rows drawn from it leave the sequence of the main one,
  // and so all other rows, as they are.
  const others = new Random(104_729);
  // An owner without a portfolio gives an empty list, so the slices below yield no rows instead of
  // failing.
  const of = (owner: number) => portfolios.get(owner) ?? [];
  // The first 60 of these are shared through the team and the next 20 through a delegation, so the
  // two ways do not overlap.
  const colleagues = of(COLLEAGUE_SFA);
  const team = (accounts: readonly NewRow[], user: number, from = random) =>
    accounts.map(({ id }) => row({ account_id: id, user_id: user, access_id: 1 }, from));

  // The properties are evaluated from top to bottom and draw from the same generator, so a new row
  // in the middle changes the random values of those after it.
  return {
    relationship_types: [
      row({
        id: 1,
        name: RelationshipTypeName.SHIP_TO,
        country_id: Country.NETHERLANDS,
        from: 'Sold-to',
        to: 'Ship-to',
      }),
      row({ id: 2, name: 'PA PARTNER', country_id: Country.NETHERLANDS, from: 'Partner', to: 'Partner' }),
    ],
    account_relationships: [...portfolios.values()]
      .flat()
      .filter((account) => account['parent_id'])
      .map(({ id, name, parent_id: parent }) =>
        row({ name, account_id: parent, rel_account_id: id, relationship_type_id: 1 }),
      ),
    account_teammembers: [
      ...team(colleagues.slice(0, 60), REP_SFA),
      ...team([...of(REP_SFA), ...colleagues].slice(0, 700), MANAGER_SFA),
      ...team([...of(PLANNER_SFA), ...of(TELESALES_SFA)], MANAGER_SFA),
      // Who has no accounts of his own gets the orders of these.
      ...team([...of(REP_SFA).slice(0, 60), ...of(TELESALES_SFA).slice(0, 60)], SFA_DIRECTOR, others),
    ],
    teammembers: [...of(REP_QUORVANE).slice(0, 120), ...of(REP_SFA).slice(0, 120)].map((account) =>
      row({
        targetable_type: modelType('Account'),
        targetable_id: account.id,
        teammember_type: modelType('User'),
        teammember_id: account['owner_id'],
        access_id: 1,
      }),
    ),
    account_groups: ['Key customers', 'Paint specialists', 'Buying group North'].map((name, place) =>
      row({
        id: place + 1,
        name,
        purpose: 'Pricing',
        status_id: 1,
        valid_from: time.day(700),
        valid_to: time.day(-700),
      }),
    ),
    account_account_groups: [REP_QUORVANE, REP_SFA, PLANNER_SFA, TELESALES_SFA]
      .flatMap((owner) => of(owner).slice(0, 90))
      .map(({ id }, place) => row({ account_id: id, account_group_id: (place % 3) + 1 })),
    owner_delegations: [
      delegation(1, 'Holiday cover', time.day(3), time.day(-11)),
      delegation(2, 'Trade fair week', time.day(90), time.day(83)),
    ].map((values) => row(values)),
    account_owner_delegation: colleagues.slice(60, 80).map(({ id }) => row({ owner_delegation_id: 1, account_id: id })),
  };
}

/**
 * Days count backwards from today: 3 and -11 make a delegation that began three days ago and runs
 * eleven more, while 90 and 83 make one that is over.
 */
const delegation = (id: number, subject: string, start: string, end: string) => ({
  id,
  subject,
  source_user_id: COLLEAGUE_SFA,
  target_user_id: REP_SFA,
  start_date: start,
  end_date: end,
  all_accounts: 0,
});
