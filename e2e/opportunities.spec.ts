/*
 * Takes two opportunities through work without network and checks what the server holds
 * afterwards. Bridge is edited, moved to a new phase, closed as lost and later reopened, with the
 * browser closed in between; Tunnel is changed on both sides, and the colleague's later text wins.
 * Bridge is changed on the device first, and the server is polled after the network is back and a
 * full sync was asked for. A second test checks that the choice between table and cards on the
 * project list outlives the browser and belongs to one user.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { LoginPage } from './pages/login-page';
import { RecordList } from './pages/record-list';
import { RecordPage } from './pages/record-page';
import { SideMenu } from './pages/side-menu';
import { Server } from './server';

const ACCOUNT_MANAGER = 1017;
const PROPOSAL = 7210004;

/**
 * Returns as soon as the button is tapped, not when the sync has ended, so callers go on to
 * something that waits, such as a search for a row or a poll of the server.
 */
async function fullSync(page: Page): Promise<void> {
  const menu = new SideMenu(page);
  await menu.open();
  // Waits until another one has ended.
  await menu.panel.getByRole('button', { name: 'Full Sync' }).click();
}

test('an opportunity is edited, moved on, lost and reopened offline', async ({ openDevice, openBrowser, request }) => {
  test.slow();
  const server = new Server(request);
  let context = await openDevice('coatings.quorvane');
  let [page] = context.pages();

  // Part of both names, so that rows from earlier runs do not turn up in the search.
  const place = crypto.randomUUID().slice(0, 8);
  const owner_id = ACCOUNT_MANAGER;
  const [account] = await server.rows('accounts', { owner_id });
  const [rival] = await server.rows('competitors', { owner_id });
  // With 9000 the deal is too small for the product fields to appear; with 12000, typed later,
  // they do.
  const deal = {
    ...{ owner_id, account_id: account.id, type_id: 7220001, opportunity_classification_id: 7240001 },
    ...{
      status_id: 7230001,
      phase_id: 7210001,
      planned_closing_date: '2030-05-14',
      currency_id: account['currency_id'],
    },
    ...{ estimated_yearly_value: 9000, commercial_probability_percentage: 0, ibp_demand_plan_id: 7280001 },
    competitors_ids: [rival.id],
  };
  const bridge = await server.add('opportunities', { ...deal, name: `Bridge ${place}` });
  const tunnel = await server.add('opportunities', { ...deal, name: `Tunnel ${place}` });
  await fullSync(page);

  // Searches without the first two letters of the name, for example 'idge' and the random part for
  // Bridge, so a match inside a word has to work. The single row is awaited before it is opened.
  const open = async (name: string) => {
    const list = new RecordList(page);
    await new SideMenu(page).goTo('Opportunities');
    await list.search(`${name.slice(2)} ${place}`);
    await expect(list.rows).toHaveCount(1);
    await list.open(name);
    return new RecordPage(page, 'page-opportunity-detail');
  };
  // A function, because page is assigned anew after the browser is reopened and the locator has to
  // belong to the current one.
  const items = () => page.locator('page-standard-list-select-list-modal app-row');

  let opportunity = await open('Bridge');
  await setNetwork(page, 'offline');
  await expect(opportunity.field('Opportunity Classification')).toContainText('Continuous');
  await opportunity.edit();
  // Small deals are not classified by product.
  await expect(opportunity.field('Sub BU Owner').getByRole('button')).toBeHidden();
  // The dot separates thousands: the server later holds 12000.
  await opportunity.input('Estimated Yearly Value').fill('12.000');
  await opportunity.field('Planned Closing Date').getByRole('button').click();
  const days = page.locator('app-date-choice ion-picker-column').filter({ hasText: '14' });
  // A wheel that is still turning stops where it is touched.
  await expect(async () => {
    await days.getByText('17', { exact: true }).click();
    // The short wait lets a missed tap be repeated soon, until the output shows 17.
    await expect(page.locator('app-date-choice output')).toContainText('17', { timeout: 2000 });
  }).toPass();
  await page.getByRole('button', { name: 'Select' }).click();
  await opportunity.field('Sub BU Owner').getByRole('button').click();
  await items().getByText('Speciality').click();
  await opportunity.field('Product Category').getByRole('button').click();
  // The array has to match in number and order as well, so these four are the whole list once
  // Speciality is chosen.
  await expect(items()).toHaveText([
    'Marine coatings',
    'Protective coatings',
    'Vehicle refinish',
    'Speciality coatings',
  ]);
  await items().getByText('Protective coatings').click();
  await opportunity.save();
  await page.getByRole('button', { name: 'Proposal' }).click();
  // The phase alone brings the probability from 0 to 50; nobody types it.
  await expect(opportunity.field('Commercial Probability (%)')).toContainText('50');
  await expect(opportunity.sheet.locator('app-related-list app-row')).toContainText(['Proposal']);

  opportunity = await open('Tunnel');
  // Whoever uses the keyboard alone never loses his place.
  const menuButton = page.getByRole('button', { name: 'Menu' });
  await expect(opportunity.sheet.getByRole('heading', { level: 1 })).toBeFocused();
  await menuButton.press('Enter');
  await expect(page.getByRole('navigation', { name: 'Menu' })).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(menuButton).toBeFocused();
  await opportunity.sheet.getByRole('button', { name: 'Edit', exact: true }).press('Enter');
  await expect(opportunity.field('Type').getByRole('button')).toBeFocused();
  await opportunity.input('Description').fill('Mine');
  await opportunity.save();
  // Notices stand where they cover no button that may be tapped next.
  await expect(page.locator('app-custom-toast').first()).toBeVisible();
  // A trial click runs the checks for a click without making it, so a notice lying over the button
  // fails here and the deal stays open.
  await page.getByRole('button', { name: 'Close as Lost' }).click({ trial: true, timeout: 2000 });
  await server.nextSecond();
  // The server's text is written after 'Mine' was saved on the device, so the later of the two is
  // the colleague's.
  await server.change('opportunities', tunnel.uuid, { description: "The colleague's" });

  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  await page.goto('/');
  opportunity = await open('Bridge');
  await expect(opportunity.field('Planned Closing Date')).toContainText('2030-05-17');
  await expect(opportunity.field('Product Category')).toContainText('Protective coatings');
  await expect(opportunity.sheet.locator('app-related-list app-row')).toContainText(['Proposal']);

  const modal = page.locator('page-close-account-opportunity-modal');
  const reason = modal.locator('app-field').filter({ hasText: 'Close Reason' });
  await page.getByRole('button', { name: 'Close as Lost' }).click();
  await modal.getByRole('button', { name: 'Close Opportunity' }).click();
  await expect(reason).toContainText('Required');
  await reason.getByRole('button').click();
  await items().getByText('Price').click();
  await modal.locator('app-field').filter({ hasText: 'Lost to Competitor' }).getByRole('button').click();
  await page
    .getByRole('button', { name: String(rival['name']) })
    .last()
    .click();
  await modal.getByRole('button', { name: 'Close Opportunity' }).click();
  await expect(opportunity.field('Close Reason')).toContainText('Price');

  await setNetwork(page, 'online');
  await fullSync(page);
  // One row carries the results of the edit, the move and the closing, so none of the three may
  // overwrite another.
  await expect
    .poll(() => server.row('opportunities', bridge.uuid), { timeout: 30_000 })
    .toMatchObject({
      ...{ estimated_yearly_value: 12000, planned_closing_date: '2030-05-17', sub_bu_owner_id: 8920004 },
      ...{ product_category_id: 8930018, phase_id: PROPOSAL, commercial_probability_percentage: 50 },
      ...{ status_id: 7230003, close_reason: 'Price', lost_to_competitor_id: rival.id },
    });
  // An array must match in length too, so a phase stored twice would fail.
  await expect
    .poll(() => server.rows('account_opportunity_phases', { account_opportunity_id: bridge.id }))
    .toMatchObject([{ phase_id: PROPOSAL }]);

  await page.getByRole('button', { name: 'Reopen' }).click();
  await expect(opportunity.field('Close Reason')).toBeHidden();
  await fullSync(page);
  const reopened = { status_id: 7230001, close_reason: null, close_reason_id: null, lost_to_competitor_id: null };
  await expect.poll(() => server.row('opportunities', bridge.uuid), { timeout: 30_000 }).toMatchObject(reopened);

  opportunity = await open('Tunnel');
  await expect(opportunity.field('Description')).toContainText("The colleague's");
  // The device shows the colleague's text by now; this makes sure that 'Mine' did not replace it
  // on the server.
  expect(await server.row('opportunities', tunnel.uuid)).toMatchObject({ description: "The colleague's" });
});

test('each user of a device finds projects as he left them', async ({ openDevice, openBrowser }) => {
  let context = await openDevice('coatings.quorvane');
  let [page] = context.pages();
  const list = new RecordList(page);
  await new SideMenu(page).goTo('Project Management');
  await page.getByRole('button', { name: 'Show table' }).click();
  await list.rows.first().getByRole('button').click();
  await expect(page.locator('page-project-detail')).toContainText('Gross Development Value');

  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  await page.goto('/');
  const menu = new SideMenu(page);
  await menu.goTo('Project Management');
  // The button names the view it leads to, so 'Show cards' means that the table is still shown.
  await expect(page.getByRole('button', { name: 'Show cards' })).toBeVisible();
  await menu.logOut();
  await new LoginPage(page).logIn('specifier.quorvane');
  await menu.goTo('Project Management');
  await expect(page.getByRole('button', { name: 'Show table' })).toBeVisible();
});
