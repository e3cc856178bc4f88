/*
 * Follows one visit plan through the hands of three users, each on a device of their own: the
 * planner makes it and submits it offline, a manager forwards it, and a deputy approves it. The
 * plan travels between the devices through the server, so each one synchronises before it looks
 * for what another has done, and the test polls the server's rows before it moves on. The name
 * finds the plan in the lists, and the uuid read from the server finds it in the tables.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { FormModal } from './pages/form-modal';
import { RecordList } from './pages/record-list';
import { SideMenu } from './pages/side-menu';
import { Server } from './server';

const [IN_APPROVAL, APPROVED] = [590002, 590003];
const PLANNED = 350001;

/** The Monday so many weeks ahead, as "YYYY-MM-DD", and the days after it. */
function monday(weeks: number, later = 0): string {
  const day = new Date();
  // getUTCDay counts from Sunday as 0, so adding 6 modulo 7 gives the days since Monday: 0 on a
  // Monday, 2 on a Wednesday, 6 on a Sunday. monday(6, 13) adds 42 and 13 days to this week's
  // Monday and lands on the Sunday that ends a span of two weeks. setUTCDate carries days past the
  // end of a month into the next.
  day.setUTCDate(day.getUTCDate() - ((day.getUTCDay() + 6) % 7) + weeks * 7 + later);
  // toISOString writes the day in UTC, so the sums above must use UTC too; with local days the
  // result could be a day off around midnight.
  return day.toISOString().slice(0, 10);
}

/**
 * Sends the date picker's own change event with the day as its value, then confirms. It waits
 * until the dialog is gone, so that a second call does not meet the one before.
 */
async function pickDay(form: FormModal, page: Page, label: string, day: string): Promise<void> {
  await form.sheet.locator('app-field').filter({ hasText: label }).getByRole('button').click();
  const dialog = page.locator('app-date-choice');
  // The wheels take long to turn.
  await dialog
    .locator('ion-datetime')
    .evaluate((wheels, value) => wheels.dispatchEvent(new CustomEvent('ionChange', { detail: { value } })), day);
  await dialog.getByRole('button', { name: 'Select' }).click();
  await expect(dialog).toBeHidden();
}

test('two weeks in the stores are planned, submitted offline, forwarded and approved', async ({
  isMobile,
  openBrowser,
  openDevice,
  request,
}) => {
  test.skip(isMobile, 'She plans on her tablet');
  test.slow();
  const server = new Server(request);
  // The time makes the name new on each run, so that looking up visit_plans by name finds this
  // plan and not one from an earlier attempt.
  const name = `Round ${Date.now()}`;
  let context = await openDevice('stores.quorvane');
  let [page] = context.pages();
  await page.goto('/sfa/visit-planning');
  await page.getByRole('button', { name: 'New plan' }).click();
  const form = new FormModal(page, 'modal-new-plan');
  await form.input('Plan name').fill(name);
  await pickDay(form, page, 'Start date', monday(6));
  await pickDay(form, page, 'End date', monday(6, 13));
  await form.save();

  const stores = (of: Page) => of.locator('page-visit-plan-detail app-reorder-list app-row');
  await page.getByRole('button', { name: 'Load template' }).click();
  await page.getByRole('button', { name: 'To all weeks' }).click();
  await page.locator('modal-template-select').getByRole('button', { name: 'Short week' }).click();
  await expect(stores(page)).toHaveCount(3);
  await page.getByRole('button', { name: 'Add stores' }).click();
  const picker = page.locator('app-add-store');
  for (const place of [0, 1]) await picker.getByRole('checkbox').nth(place).click();
  // The name of the second store ticked, which ends up at the bottom of the list and is then
  // followed through the whole test.
  const last = await picker.getByRole('checkbox').nth(1).locator('strong').innerText();
  await picker.getByRole('button', { name: 'Select' }).click();
  await expect(stores(page)).toHaveCount(5);
  // With five stores the added one is at index 4. Each press moves it up one place, from 4 to 3
  // and at last to 0, and the next press needs the handle at its new place, so the move is checked
  // before going on.
  for (const place of [4, 3, 2, 1]) {
    await page.locator('ion-reorder').nth(place).press('ArrowUp');
    await expect(stores(page).nth(place - 1)).toContainText(last);
  }

  await setNetwork(page, 'offline');
  await page.getByRole('button', { name: 'Submit for approval' }).click();
  await page.locator('app-confirm-dialog').getByRole('button', { name: 'OK' }).click();
  const detail = (of: Page) => of.locator('page-visit-plan-detail');
  await expect(detail(page)).toContainText('Not in approval yet');
  await context.close();

  context = await openBrowser();
  [page] = context.pages();
  await page.goto('/sfa/visit-planning');
  await expect(new RecordList(page).row(name)).toContainText('Not in approval yet');
  await new RecordList(page).open(name);
  await expect(stores(page).first()).toContainText(last);
  // A submitted plan is closed to changes at once, even while it waits on the device for a
  // network.
  await expect(page.getByRole('button', { name: 'Add stores' })).toBeHidden();
  await expect(page.locator('ion-reorder')).toHaveCount(0);
  await setNetwork(page, 'online');
  await expect(page.getByText('successfully sent to your manager')).toBeVisible({ timeout: 60_000 });
  // Looked up only after the notice of success, as the destructuring needs the row to be on the
  // server.
  const [{ uuid }] = await server.rows('visit_plans', { name });
  expect(await server.row('visit_plans', uuid)).toMatchObject({ approval_status_id: IN_APPROVAL });

  const [office] = (await openDevice('stores-manager.quorvane')).pages();
  await new SideMenu(office).synchronise();
  await new SideMenu(office).goTo('To Do');
  await new RecordList(office).open(name);
  await office.getByRole('button', { name: 'Forward' }).click();
  // Its notice goes with the synchronisation, often within a quarter of a second.
  const isTold = office.waitForFunction(() => document.body.innerText.includes('The Sync is running in background'));
  await office.locator('modal-approver-select').getByRole('button', { name: 'Tom Verhoeven' }).click();
  // The watch began before the click, since the notice may be gone again by the time the click has
  // returned.
  await isTold;
  await expect(office.getByRole('button', { name: 'Approve' })).toBeHidden();
  const step = { approvable_id: (await server.row('visit_plans', uuid)).id, approver_id: 1020 };
  // The deputy's device synchronises only after this row exists; earlier there might be no
  // approval for it to fetch.
  await expect.poll(() => server.rows('approvals', step), { timeout: 60_000 }).toHaveLength(1);

  const [deputy] = (await openDevice('stores-deputy.quorvane')).pages();
  await new SideMenu(deputy).synchronise();
  await new SideMenu(deputy).goTo('To Do');
  await new RecordList(deputy).open(name);
  await expect(stores(deputy)).toHaveCount(5);
  await expect(stores(deputy).first()).toContainText(last);
  // The first week has the three stores of the template and the two added ones. The template went
  // to all weeks but the additions only to the first, so the next week shows three.
  await deputy.getByRole('button', { name: 'Later' }).click();
  await expect(stores(deputy)).toHaveCount(3);
  await deputy.getByRole('button', { name: 'Approve' }).click();
  await expect(detail(deputy)).toContainText('Approved');
  const state = async () => (await server.row('visit_plans', uuid))['approval_status_id'];
  await expect.poll(state, { timeout: 60_000 }).toBe(APPROVED);

  await new SideMenu(page).synchronise();
  await expect(detail(page)).toContainText('Approved');
  await expect(stores(page).first()).toContainText(last);
  // Collects the visits of the plan that do not have the PLANNED status yet; the poll ends when
  // none is left.
  const drafts = async () =>
    (await server.rows('visits', { visit_plan_uuid: uuid })).filter((visit) => visit['status_id'] !== PLANNED);
  await expect.poll(drafts, { timeout: 60_000 }).toEqual([]);
});
