/*
 * Tests login and what a user may see afterwards, by requests handed straight to a backend,
 * without a server or port. An empty backend serves the tests of tokens, refusals and single
 * sign-on. A small seeded one is shared by the tests of permissions and resources, which only read
 * from it, so their order does not matter. The count of accounts builds a backend of its own at
 * full scale, because its numbers hang on the amount of seeded data.
 */
import { describe, expect, it } from 'vitest';
import { createBackend } from './backend';
import { callerOf } from './caller';
import { holds } from './held-permissions';
import { READY_PASSWORD, READY_USERS, type ReadyUser } from './ready-users';
import type { Row } from './table';

/** Permissions that he holds, or lacks where "-" comes first, and resources of which he gets something. */
const READY: Record<ReadyUser, [string, string]> = {
  'rep.quorvane': [
    'visit_planning_management_quorvane_app visit_plan_approval_quorvane_app activities_quorvane_app ' +
      'specification_management_quorvane_app',
    'mobile-app/my-visits visit-plans account-opportunities direct-orders visit-plan-templates specifications',
  ],
  'coatings.quorvane': [
    'activities_quorvane_app ordering_pellix_quorvane_app contact_management_quorvane_app ' +
      'account_opportunities_management_quorvane_app PROJECT_MANAGEMENT_QUORVANE_APP ' +
      'visit_planning_management_quorvane_app visit_plan_approval_quorvane_app -visit_planning_quorvane_app',
    'mobile-app/my-visits mobile-app/projects pricelists contacts',
  ],
  'specifier-uk.quorvane': [
    'specification_management_quorvane_app -request_specification_approval_quorvane_app',
    'mobile-app/projects',
  ],
  'specifier.quorvane': ['specification_management_quorvane_app -activities_quorvane_app', 'mobile-app/projects'],
  'manager.quorvane': ['visit_plan_approval_quorvane_app', 'visit-plans mobile-app/account-stores'],
  'deco.quorvane': [
    'activities_quorvane_app -PROJECT_MANAGEMENT_QUORVANE_APP -visit_planning_quorvane_app',
    'mobile-app/my-visits direct-orders',
  ],
  'stores.quorvane': [
    'visit_planning_quorvane_app visit_planning_management_quorvane_app store_account_management_pellix_sfa_app ' +
      'visit_plan_template_management_pellix_sfa_app todo_list_pellix_sfa_app retail_standard_pellix_sfa_app ' +
      'update_addresses_field_cn_lat update_addresses_field_cn_lon -visit_plan_approval_quorvane_app',
    'mobile-app/store-visits mobile-app/store-calendar-events mobile-app/store-surveys visit-plans visit-plan-templates',
  ],
  'stores-manager.quorvane': [
    'visit_plan_approval_quorvane_app store_account_management_pellix_sfa_app -visit_planning_management_quorvane_app',
    'mobile-app/account-stores mobile-app/store-visits visit-plans',
  ],
  'stores-deputy.quorvane': ['visit_plan_approval_quorvane_app todo_list_pellix_sfa_app', 'document-folders'],
  'rep.sfa': [
    'visit_plan_approval_on_submit_pellix_sfa_app ordering_pellix_sfa_app -order_integration_email_direct_orders',
    'mobile-app/my-visits mobile-app/my-products user-distributors owner-delegations',
  ],
  'planner.sfa': [
    'mandatory_workday_information_pellix_sfa_app order_use_pricing_rules_pellix_sfa_app ' +
      'visit_planning_management_pellix_sfa_app',
    'workday-information pricing-rules mobile-app/my-products mobile-app/my-account-product-clusters pricelists',
  ],
  'telesales.sfa': [
    'create_tele_sales_order_pellix_sfa_app order_integration_email_direct_orders ' +
      'show_distributor_on_order_detail_header_pellix_sfa_app -visit_plan_approval_on_submit_pellix_sfa_app',
    'sales-promo-contracts user-distributors mobile-app/my-distributor-stocks campaigns',
  ],
  'manager.sfa': ['visit_plan_approval_pellix_sfa_app', 'visit-plans mobile-app/my-accounts visits'],
  'director.sfa': ['visit_plan_approval_pellix_sfa_app', 'visit-plans mobile-app/store-calendar-events'],
};

describe('login', () => {
  // Even without seeded rows the ready users have to exist here, or the logins below would fail.
  const backend = createBackend({ empty: true });
  // The host is only there because a Request needs a full address; the backend is called directly.
  const send = (method: string, path: string, body?: BodyInit, headers = {}) =>
    backend.fetch(new Request(`http://localhost/backends${path}`, { method, body, headers }));
  const login = (username: string, password: string) =>
    send('POST', '/auth/auth/login', JSON.stringify({ username, password }));

  it.each(READY_USERS.map(({ username }) => username))(
    'lets %s in, with the permissions of one edition',
    async (username) => {
      // The token comes from a real login and not from a helper, so this covers the way from
      // password to token to user.
      const token = (await (await login(username, READY_PASSWORD)).json())['norvelle-jwt'];
      const answer = await send('GET', '/api/api/whoami', undefined, { Authorization: `Bearer ${token}` });
      const { data } = await answer.json();
      // A time zone has to be a name with a region, such as "Europe/Brussels", and no bare offset.
      expect(data).toMatchObject({
        username,
        timezone: expect.stringContaining('/'),
        roles: { data: expect.any(Array) },
      });
      // Comparing the whole list catches a missing edition as well as a second one: "rep.sfa" must
      // hold "login_pellix_sfa_app" and no other permission that starts with "login_".
      const editions = data.permissions.data.filter((name: string) => name.startsWith('login_'));
      expect(editions).toEqual([username.endsWith('.sfa') ? 'login_pellix_sfa_app' : 'login_quorvane_app']);
    },
  );

  it('refuses wrong names, passwords and tokens', async () => {
    // In turn: a ready user with a wrong password, the right password with a name that is not
    // ready, a read without a token, a token of three parts that was not issued here, and a log
    // entry without a token.
    const statuses = [
      await login('rep.sfa', 'demo'),
      await login('ellen.claes', READY_PASSWORD),
      await send('GET', '/api/api/accounts'),
      await send('GET', '/api/api/whoami', undefined, { Authorization: 'Bearer a.b.c' }),
      await send('POST', '/log/log', '{}'),
    ].map(({ status }) => status);
    expect(statuses).toEqual([401, 401, 401, 401, 401]);
  });

  it('signs in with a click on the page of the single sign-on, and forgets who came before', async () => {
    const page = await send('GET', '/auth/auth/login/azure');
    expect(await page.text()).toContain('value="rep.sfa"');
    // An empty value right before the semicolon shows that the page clears the cookie of an
    // earlier login.
    expect(page.headers.get('Set-Cookie')).toMatch(/^norvelle-jwt-public=;/);
    // URLSearchParams makes this a form post, just as the button on the page sends it.
    const signedIn = await send('POST', '/auth/auth/login/azure', new URLSearchParams({ username: 'rep.sfa' }));
    // The pattern asks for at least one character, so a cookie that is merely cleared does not
    // match and the test fails here.
    const token = /^norvelle-jwt-public=([^;]+)/.exec(signedIn.headers.get('Set-Cookie')!)![1];
    const { data } = await (
      await send('GET', '/api/api/whoami', undefined, { Authorization: `Bearer ${token}` })
    ).json();
    expect(data.username).toBe('rep.sfa');
  });

  // A tenth of the usual scale keeps this quick; it still has to leave each ready user at least
  // one row in each resource named above.
  const seeded = createBackend({ scale: 0.1 });
  it.each(READY_USERS.map(({ username }) => username))('gives %s what he is ready for', async (username) => {
    const [permissions, paths] = READY[username].map((names) => names.split(' '));
    const call = callerOf(seeded, username);
    const held: string[] = (await call('GET whoami')).body.data.permissions.data;
    // Keeps the names that break the expectation: a plain name that is not held gives false ===
    // false, and a name with "-" that is held gives true === true. An empty list therefore means
    // success, and a failure prints the offending names. The names themselves contain no hyphen,
    // so replace takes away just the mark.
    expect(permissions.filter((name) => held.includes(name.replace('-', '')) === name.startsWith('-'))).toEqual([]);
    // The path is passed as the message, so a failure tells which resource came back empty.
    for (const path of paths) expect((await call(`GET ${path}`)).body.data.length, path).toBeGreaterThan(0);
  });

  it('serves the permissions of colleagues, by which approvers are found', async () => {
    const { data } = (await callerOf(seeded, 'stores-manager.quorvane')('GET mobile-app/my-users')).body;
    // The test looks for the permission in the rows as they were served, so it fails if colleagues
    // come without their permissions.
    const approvers = data.filter((row: Row) => holds(row, 'visit_plan_approval_quorvane_app'));
    expect(approvers.map((row: Row) => row['username'])).toContain('stores-deputy.quorvane');
  });

  it('gives each user the accounts that are his to see', async () => {
    // Hides the smaller backend of the same name: the counts below hold for the default scale.
    const seeded = createBackend();
    // Reads the total of the pagination, since the data holds no more than one page.
    const count = async (username: ReadyUser, path: string) =>
      (await callerOf(seeded, username)(`GET ${path}`)).body.meta.pagination.total;
    // An exact number: a change to the seeded accounts or to the scope of this user has to be
    // carried over here.
    expect(await count('rep.quorvane', 'mobile-app/my-accounts')).toBe(2040);
    // His own, those that he works on, and those handed to him for now.
    expect(await count('rep.sfa', 'mobile-app/my-accounts')).toBe(420 + 60 + 20);
    expect(await count('manager.quorvane', 'mobile-app/account-stores')).toBeGreaterThan(2000);
  });
});
