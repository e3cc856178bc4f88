/*
 * Holds the selection lists for cases as constant data. Entries of the symptom and sales unit
 * lists get ids computed from their position, so a lower level can name its parent without a
 * lookup, and the ids are the same on every run. The status and source lists use the values of the
 * enums as ids instead. Moving an entry in a computed list therefore changes its id and what hangs
 * below it.
 */
import { CaseCustomerStatus, CaseInternalStatus, CaseSource } from '../../src/database/entities/cases/case';

interface CaseList {
  name: string;
  items: { id: string; name: string; parent_stdlist_item_id: string | null; conditions: string | null }[];
}

/** Symptoms are offered to those whose rule holds: here who may create coatings cases. */
const FOR_COATINGS = JSON.stringify({ '==': [{ var: 'createPermissions' }, 'VmCoatings'] });
/**
 * A JsonLogic rule kept as text: it holds when `createPermissions` equals "VmDeco".
 */
const FOR_DECO = JSON.stringify({ '==': [{ var: 'createPermissions' }, 'VmDeco'] });

/** Ids of this back end are uuids: the list, the level above and the place make one. */
const sid = (list: number, parent: number, place: number) =>
  `c0de${String(list).padStart(4, '0')}-0000-4000-8000-${String(parent * 100 + place).padStart(12, '0')}`;

/**
 * Entries of a top level: the parent is 0 and places start at 1, so the first of list 1 ends in
 * 000000000001. The three product symptoms take places 1 to 3, and the colour mixing machine is
 * added with place 4 because it has another rule.
 */
const items = (list: number, names: string[], conditions: string | null = null) =>
  names.map((name, place) => ({ id: sid(list, 0, place + 1), name, parent_stdlist_item_id: null, conditions }));

/**
 * The group at index n belongs to entry n + 1 of the level above, so the groups must keep that
 * order. "Damaged" gets an id ending in 202 and points to place 2 of list 1, "Delivery". Level 3
 * covers only the first group of level 2, hence the fixed parent 1: "On wood" belongs to
 * "Adhesion".
 */
const below = (list: number, names: string[][]) =>
  names.flatMap((group, parent) =>
    group.map((name, place) => ({
      id: sid(list, parent + 1, place + 1),
      name,
      parent_stdlist_item_id: sid(list - 1, list === 2 ? 0 : 1, parent + 1),
      conditions: null,
    })),
  );

/**
 * The ids are the enum values as text, so a case that stores such a value finds its entry here.
 */
const known = (names: Record<string, string>) =>
  Object.entries(names).map(([id, name]) => ({ id, name, parent_stdlist_item_id: null, conditions: null }));

/** The selection lists of the case-management back end. */
export const CASE_LISTS: readonly CaseList[] = [
  {
    name: 'case_symptom_level_1',
    items: [
      ...items(1, ['Product', 'Delivery', 'Invoice'], FOR_COATINGS),
      { id: sid(1, 0, 4), name: 'Colour mixing machine', parent_stdlist_item_id: null, conditions: FOR_DECO },
    ],
  },
  {
    name: 'case_symptom_level_2',
    items: below(2, [
      ['Colour deviation', 'Adhesion', 'Drying time'],
      ['Late', 'Damaged', 'Incomplete'],
      ['Wrong price', 'Wrong quantity'],
    ]),
  },
  {
    name: 'case_symptom_level_3',
    items: below(3, [
      ['Between batches', 'Against the sample'],
      ['On wood', 'On metal'],
      ['In cold weather', 'At high humidity'],
    ]),
  },
  { name: 'case_marketing_sales_unit', items: items(4, ['Benelux', 'United Kingdom', 'Central Europe']) },
  {
    name: 'case_internal_status',
    items: known({
      [CaseInternalStatus.OPEN]: 'Open',
      [CaseInternalStatus.DISMISSED]: 'Dismissed',
      [CaseInternalStatus.CLOSED]: 'Closed',
    }),
  },
  {
    name: 'case_customer_status',
    items: known({
      [CaseCustomerStatus.OPEN]: 'Open',
      [CaseCustomerStatus.CLOSED]: 'Closed',
      [CaseCustomerStatus.CLOSED_WITH_DISAGREEMENT]: 'Closed with disagreement',
      [CaseCustomerStatus.SETTLEMENT_PENDING]: 'Settlement pending',
      [CaseCustomerStatus.AWAITING_CUSTOMER_FEEDBACK]: 'Awaiting customer feedback',
    }),
  },
  { name: 'case_source', items: known({ [CaseSource.API]: 'API' }) },
];
