import { describe, expect, it } from 'vitest';
import english from '../../public/assets/i18n/en.json';
import { AppName } from '../core/app-state.service';
import { User } from '../database/entities/users/user';
import { Permission as P } from '../session/permission';
import { isVisible, mayOpen, menuItemsOf } from './menu-items';

const { SFA, QVN } = AppName;
const NOBODY = { isManager: false };

const userWith = (...permissions: string[]) => new User({ permissions: { data: permissions } });

const text = (key: string) =>
  key.split('.').reduce<unknown>((node, name) => (node as Record<string, unknown>)[name], english) as string;

const shown = (edition: AppName, permissions: string[], properties = NOBODY) =>
  menuItemsOf(edition)
    .filter((item) => isVisible(item, userWith(...permissions), properties))
    .map(({ name }) => text(name));

describe('side menu', () => {
  it.each<[edition: AppName, permissions: P[], between: string[]]>([
    [SFA, [], []],
    [SFA, [P.VISIT_PLANNING_MANAGEMENT_PELLIX_SFA_APP], ['Visit Dashboard', 'My Visit Plans']],
    [SFA, [P.VISIT_PLAN_APPROVAL_PELLIX_SFA_APP], ['Visit Dashboard']],
    [SFA, [P.ORDERING_DASHBOARD_PELLIX_SFA_APP], ['Order Dashboard']],
    [SFA, [P.AGENDA_PELLIX_SFA_APP], ['Agenda']],
    [SFA, [P.ACCOUNT_MANAGEMENT_PELLIX_SFA_APP], ['My Accounts']],
    [SFA, [P.ORDERING_PELLIX_SFA_APP], ['My Orders']],
    [SFA, [P.READ_WORKDAY_INFORMATION], ['Workday Information']],
    [SFA, [P.PROJECT_MANAGEMENT_QUORVANE_APP, P.TODO_LIST_PELLIX_SFA_APP], []],
    [QVN, [], []],
    [QVN, [P.PROJECT_MANAGEMENT_QUORVANE_APP], ['Project Management']],
    [QVN, [P.SPECIFICATION_MANAGEMENT_QUORVANE_APP], ['Specification Management']],
    [QVN, [P.ACTIVITIES_QUORVANE_APP], ['Activity Management']],
    [QVN, [P.ACCOUNT_MANAGEMENT_QUORVANE_APP], ['Account Management']],
    [QVN, [P.CONTACT_MANAGEMENT_QUORVANE_APP], ['Contacts']],
    [QVN, [P.ACCOUNT_OPPORTUNITIES_MANAGEMENT_QUORVANE_APP], ['Opportunities']],
    [QVN, [P.STORE_ACCOUNT_MANAGEMENT_PELLIX_SFA_APP], ['Store List']],
    [QVN, [P.VISIT_PLAN_TEMPLATE_MANAGEMENT_PELLIX_SFA_APP], ['Visit Plan Templates']],
    [QVN, [P.TODO_LIST_PELLIX_SFA_APP], ['To Do']],
    [QVN, [P.RETAIL_STANDARD_PELLIX_SFA_APP], ['Retail Standard']],
    [QVN, [P.ACCOUNT_MANAGEMENT_PELLIX_SFA_APP, P.READ_WORKDAY_INFORMATION], []],
  ])('%s with %j', (edition, permissions, between) => {
    expect(shown(edition, permissions)).toEqual([edition === SFA ? 'Home' : 'Dashboard', ...between, 'Settings']);
  });

  it('shows the plans of a team to its manager only', () => {
    const everything = Object.values(P);
    expect(shown(SFA, [], { isManager: true })).toEqual(['Home', "My Team's Visit Plans", 'Settings']);
    expect(shown(SFA, everything)).not.toContain("My Team's Visit Plans");
    expect(shown(SFA, everything, { isManager: true })).toHaveLength(10);
    expect(shown(QVN, everything, { isManager: true })).toHaveLength(12);
  });
});

it.each<[path: string, edition: AppName, permissions: P[], may: boolean]>([
  ['/settings', QVN, [], true],
  ['/log', SFA, [], true],
  ['/accounts/5e0c', QVN, [P.ACCOUNT_MANAGEMENT_QUORVANE_APP], true],
  ['/accounts/5e0c', QVN, [], false],
  ['/accounts;a=1?b=2', QVN, [], false],
  ['/%61ccounts', QVN, [], false],
  ['/(primary:accounts)', QVN, [], false],
  ['/sfa/(primary:todo-list)', QVN, [], false],
  ['/accounts', SFA, [P.ACCOUNT_MANAGEMENT_QUORVANE_APP], false],
  ['/sfa-talu/agenda', SFA, [P.AGENDA_PELLIX_SFA_APP], true],
  ['/sfa-talu/agenda', QVN, [P.AGENDA_PELLIX_SFA_APP], false],
])('the address %s in %s with %j: %s', (path, edition, permissions, may) => {
  expect(mayOpen(path, edition, userWith(...permissions), NOBODY)).toBe(may);
});
