/*
 * Adds one case for each of the first fourteen accounts, or fewer when there are fewer accounts. A
 * single user is reporter, owner, creator and assignee of them all. The symptoms and the sales
 * unit are looked up in `CASE_LISTS`, so their ids match the entries offered there.
 */
import {
  CaseBusinessArea,
  CaseBusinessUnit,
  CaseCustomerStatus,
  CaseInternalStatus,
  CaseSource,
} from '../../src/database/entities/cases/case';
import type { NewRow } from './accounts';
import { CASE_LISTS } from './case-lists';
import type { NewRows } from './new-rows';

const SUMMARIES = [
  'Colour differs from the sample',
  'Two cans arrived damaged',
  'Wrong price on the invoice',
  'Dries slowly',
];

/** Open cases of the first accounts, and a closed and a dismissed one. */
export function caseRows(rows: NewRows, reporter: NewRow, accounts: NewRow[]): void {
  // The first entries of the two symptom levels fit together, as "Colour deviation" lies below
  // "Product". A name that is not in `CASE_LISTS` throws here.
  const first = (name: string) => CASE_LISTS.find((list) => list.name === name)!.items[0].id;
  for (const [place, account] of accounts.slice(0, 14).entries()) {
    // Undefined stands for an open case. Both the closed and the dismissed one are closed for the
    // customer, and they need at least six and ten accounts to appear.
    const status = place === 5 ? CaseInternalStatus.CLOSED : place === 9 ? CaseInternalStatus.DISMISSED : undefined;
    rows.add('cases', {
      display_name: `C-${10_000 + place}`,
      account_id: account.id,
      summary: SUMMARIES[place % SUMMARIES.length],
      description: 'The customer asks for an answer this week.',
      internal_status_sid: status ?? CaseInternalStatus.OPEN,
      customer_status_sid: status ? CaseCustomerStatus.CLOSED : CaseCustomerStatus.OPEN,
      assigned_user_uuid: reporter.uuid,
      reporter_uuid: reporter.uuid,
      owner_uuid: reporter.uuid,
      created_by: reporter.uuid,
      source_sid: CaseSource.API,
      symptom_level_1_sid: first('case_symptom_level_1'),
      symptom_level_2_sid: first('case_symptom_level_2'),
      marketing_sales_unit_sid: first('case_marketing_sales_unit'),
      business_unit_sid: CaseBusinessUnit.ICO,
      business_area_sid: CaseBusinessArea.COATINGS,
    });
  }
}
