import { StandardListItem } from '../../src/database/entities/system/standard-list-item';
import { CASE_LISTS } from './case-lists';
import { STANDARD_LISTS } from './standard-lists';

type Texts = { [name: string]: string | Texts };

/** Keys that screens name themselves, whatever the lists hold. */
const FIXED: Record<string, string> = {
  'selectionDirectOrderStatus.approved': 'Approved',
  'selectionDirectOrderStatus.canceled': 'Canceled',
  'selectionDirectOrderStatus.completed': 'Completed',
  'selectionDirectOrderStatus.draft': 'Draft',
  'selectionDirectOrderStatus.inApproval': 'In approval',
  'selectionDirectOrderStatus.incancellation': 'In cancelation',
  'selectionDirectOrderStatus.open': 'Open',
  'selectionDirectOrderStatus.orderprocessing': 'Order Processing',
  'selectionDirectOrderStatus.rejected': 'Rejected',
  // Users read these two differently from the back end.
  'selectioncommonapprovalstatus.open': 'Draft',
  'selectioncommonapprovalstatus.inapproval': 'In Approval',
};

/** The English texts of all options of the seed lists: the group "stdlistitems" of the translation file. */
export function standardListTexts(): Texts {
  const options = [
    ...STANDARD_LISTS.flatMap(({ type, items }) => items.map(({ value }) => ({ type, value }))),
    ...CASE_LISTS.flatMap(({ name, items }) => items.map((item) => ({ type: caseListType(name), value: item.name }))),
  ];
  const texts: Record<string, string> = {};
  for (const option of options) {
    const key = new StandardListItem(option).getI18nKey();
    texts[key.slice(key.indexOf('.') + 1)] = option.value;
  }
  const groups: Record<string, Record<string, string>> = {};
  for (const [key, text] of Object.entries({ ...texts, ...FIXED }).sort(([a], [b]) => (a < b ? -1 : 1))) {
    const [list, option] = key.split('.');
    (groups[list] ??= {})[option] = text;
  }
  return groups;
}

/** "case_symptom_level_1" is stored on the device as "SelectionCaseSymptomLevel1". */
const caseListType = (name: string) =>
  `Selection${name.replace(/(?:^|_)(\w)/g, (_, letter: string) => letter.toUpperCase())}`;
