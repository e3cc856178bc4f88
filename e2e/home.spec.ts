/*
 * Checks what the start page offers: planning a visit from a campaign, and today's agenda with a
 * new order while offline. Each journey acts on the screen, takes the uuid of the new record from
 * an address, and uses it to look up the row on the server. The first also changes that row there
 * and expects the page to follow after a synchronisation.
 */
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { RecordPage } from './pages/record-page';
import { SideMenu } from './pages/side-menu';
import { Server } from './server';

const [REPRESENTATIVE, CANCELED] = [1017, 350004];

test('an open campaign leads to a planned visit', async ({ openDevice, request }) => {
  const context = await openDevice('coatings.quorvane');
  const [page] = context.pages();
  const targets = page.locator('app-campaign-activities .target');
  // Accounts of this campaign that can still be planned: they have the button and no link to a
  // visit yet.
  const open = targets
    .filter({ hasText: 'Spring colours' })
    .filter({ hasText: 'Plan Visit' })
    .filter({ hasNot: page.locator('a[href*="visit-detail"]') });
  // The campaign is not the first: its accounts come with the next pages.
  await expect(async () => {
    await targets.last().scrollIntoViewIfNeeded();
    await expect(open.first()).toBeVisible({ timeout: 500 });
  }).toPass();
  // `open` is evaluated anew at each use and would no longer match this account once its visit
  // exists. Campaign and account link together keep pointing at the same entry.
  const account = await open.first().getByRole('link').first().getAttribute('href');
  const target = targets.filter({ hasText: 'Spring colours' }).filter({ has: page.locator(`a[href="${account}"]`) });
  const name = await target.locator('strong').innerText();

  await target.getByRole('button', { name: 'Plan Visit' }).click();
  const form = new RecordPage(page, 'modal-new-visit');
  await expect(form.input('Subject')).toHaveValue(new RegExp(name));
  await expect(form.input('Location')).not.toHaveValue('');
  await form.input('Description').fill('Bring the new colour cards.');
  await form.field('Campaign').getByRole('button').click();
  await page.getByRole('button', { name: 'Set up the display' }).click();
  await form.field('Activity Types').getByRole('button').click();
  await page.getByRole('checkbox').first().check();
  await page.getByRole('button', { name: 'Select', exact: true }).click();
  await form.sheet.getByRole('button', { name: 'Save' }).click();

  const visit = target.locator('a[href*="visit-detail"]');
  await expect(visit).toContainText(name);
  await expect(target.getByRole('button', { name: 'Plan Visit' })).toBeHidden();
  const uuid = (await visit.getAttribute('href'))!.split('/').at(-1)!;
  const server = new Server(request);
  expect(await server.row('visits', uuid)).toMatchObject({ owner_id: REPRESENTATIVE });
  await visit.click();
  await expect(page).toHaveURL(`/activities/visit-detail/${uuid}`);

  await server.nextSecond();
  // A cancelled visit does not count as planned, so the button has to come back for the same
  // account.
  await server.change('visits', uuid, { status_id: CANCELED });
  await page.getByRole('button', { name: 'Back' }).first().click();
  await new SideMenu(page).synchronise();
  await expect(target.getByRole('button', { name: 'Plan Visit' })).toBeVisible();
});

test('the day is there offline, and an order taken meanwhile arrives', async ({ openDevice, openBrowser, request }) => {
  let context = await openDevice('rep.sfa');
  let [page] = context.pages();
  const times = () => page.locator('app-agenda-today .time').allInnerTexts();
  // `allInnerTexts` does not wait for elements, so the agenda is read again until it has entries.
  await expect.poll(times).not.toEqual([]);
  const day = await times();
  const [first, ...later] = day;
  // The left side is copied before `sort` reorders `later` in place, so this does compare the
  // shown order with the sorted one. `day` is an array of its own and keeps the order for the
  // comparison after the restart.
  expect([first, ...later]).toEqual(['All day', ...later.sort()]);

  await setNetwork(page, 'offline');
  await page.getByRole('button', { name: 'Create Order' }).click();
  await page.locator('app-accounts-filter-modal').getByRole('radio').first().click();
  await page.locator('app-accounts-filter-modal').getByRole('button', { name: 'Select' }).click();
  await expect(page).toHaveURL(/order-detail/);
  const uuid = page.url().split('/').at(-1)!;

  await context.close();
  // Without a name this opens the profile of the last device again, with the files it had when it
  // was closed.
  context = await openBrowser();
  [page] = context.pages();
  await page.goto('/?version=sfa');
  await expect(page.getByRole('img', { name: 'Changes waiting to be sent' })).toBeVisible();
  await expect.poll(times).toEqual(day);

  await setNetwork(page, 'online');
  const server = new Server(request);
  // The order counts as arrived when the row with the uuid made offline holds a number as its
  // `pricelist_id`.
  await expect
    .poll(() => server.row('direct_orders', uuid), { timeout: 60_000 })
    .toMatchObject({
      pricelist_id: expect.any(Number),
    });
});
