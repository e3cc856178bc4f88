import { describe, expect, it } from 'vitest';
import { createBackend } from '../../dev-server/backend';
import { callerOf } from '../../dev-server/caller';
import { READY_USERS } from '../../dev-server/ready-users';
import english from '../../public/assets/i18n/en.json';
import { servicesOf } from '../../testing/user-work';
import { AppName } from '../core/app-state.service';
import { User } from '../database/entities/users/user';
import { MODEL_SERVICES } from '../services/model-services';
import { Permission as P } from '../session/permission';
import { isVisible, mayOpen, menuItemsOf } from './menu-items';

const { SFA, QVN } = AppName;
const NOBODY = { isManager: false };

const userWith = (...permissions: string[]) => new User({ permissions: { data: permissions } });

const text = (key: string) =>
  key.split('.').reduce<unknown>((node, name) => (node as Record<string, unknown>)[name], english);

const shown = (edition: AppName, permissions: string[], properties = NOBODY) =>
  menuItemsOf(edition)
    .filter((item) => isVisible(item, userWith(...permissions), properties))
    .map(({ name }) => text(name));

describe('side menu', () => {
  it.each([SFA, QVN])('has a text and an address of its own for each entry of %s', (edition) => {
    const items = menuItemsOf(edition);
    expect(items.filter(({ name }) => typeof text(name) !== 'string')).toEqual([]);
    expect(new Set(items.map(({ route }) => route)).size).toBe(items.length);
  });

  it('shows what the user may open in his edition', () => {
    expect(shown(QVN, [])).toEqual(['Dashboard', 'Settings']);
    expect(shown(QVN, [P.PROJECT_MANAGEMENT_QUORVANE_APP])).toContain('Project Management');
    expect(shown(SFA, [P.PROJECT_MANAGEMENT_QUORVANE_APP])).toEqual(['Home', 'Settings']);
    // One of two permissions is enough.
    expect(shown(SFA, [P.VISIT_PLAN_APPROVAL_PELLIX_SFA_APP])).toContain('Visit Dashboard');
    expect(shown(SFA, [P.VISIT_PLANNING_MANAGEMENT_PELLIX_SFA_APP])).toContain('Visit Dashboard');
  });

  it('shows the plans of a team to its manager only', () => {
    expect(shown(SFA, [], { isManager: true })).toContain("My Team's Visit Plans");
    expect(shown(SFA, Object.values(P))).not.toContain("My Team's Visit Plans");
  });
});

/** The table that the screen of each entry lists, if it does. */
const LISTED: Record<string, string | null> = {
  '/accounts': 'accounts',
  '/activities': 'visits',
  '/contacts': 'contacts',
  '/dashboard': null,
  '/opportunities': 'opportunities',
  '/projects': 'projects',
  '/settings': null,
  '/sfa/retail-standard': 'documents',
  '/sfa/store-list': 'accounts',
  '/sfa/template-list': 'visit_plan_templates',
  '/sfa/todo-list': 'visit_plans',
  '/sfa-talu/agenda': 'visits',
  '/sfa-talu/my-accounts': 'accounts',
  '/sfa-talu/my-teams-visit-plans': 'visit_plans',
  '/sfa-talu/my-visit-plans': 'visit_plans',
  '/sfa-talu/order-dashboard': 'direct_orders',
  '/sfa-talu/order-list': 'direct_orders',
  '/sfa-talu/visit-plan-dashboard': 'visit_plans',
  '/sfa-talu/workday-information': 'workday_information',
  '/specifications': 'specifications',
};

it('leads nobody to a list that his device never reads', async () => {
  const backend = createBackend({ largestPortfolio: 20 });
  const unseen = new Set([SFA, QVN].flatMap(menuItemsOf));
  const empty: string[] = [];
  for (const { username } of READY_USERS) {
    const user = new User((await callerOf(backend, username)('GET whoami')).body.data);
    const edition = username.endsWith('.sfa') ? SFA : QVN;
    const read = new Set<string>(servicesOf(user, edition).map((name) => MODEL_SERVICES[name].table));
    for (const item of menuItemsOf(edition).filter((item) => isVisible(item, user, { isManager: true }))) {
      const table = LISTED[item.route];
      if (table !== null && !read.has(table)) empty.push(`${username}: ${item.route} lists ${table}`);
      unseen.delete(item);
    }
  }
  // The contacts of others come to coatings only. He finds those that he has noted himself.
  expect(empty).toEqual(['deco.quorvane: /contacts lists contacts']);
  expect([...unseen].map(({ route }) => route)).toEqual([]);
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
