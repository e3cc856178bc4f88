/*
 * One long journey takes a monthly visit plan through its approval, with a representative on his
 * phone and a manager in the office. The plan is copied from an earlier month, changed and
 * submitted offline, and sent when the network returns; the manager rejects it, the representative
 * adjusts it, and the manager approves it. The steps build on each other: the number of visits on
 * one Tuesday goes from 3 to 5, 4 and 3, and the back end is asked for the plan's status after
 * each hand-over.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { FormModal } from './pages/form-modal';
import { RecordList } from './pages/record-list';
import { SideMenu } from './pages/side-menu';
import { Server } from './server';

const REPRESENTATIVE = 1013;
const [IN_APPROVAL, APPROVED, REJECTED] = [590002, 590003, 590004];

/** "Feb 2027", so many months ahead. */
function month(ahead: number): string {
  const now = new Date();
  // Counting from the first of the month avoids an overflow: one month after 31 January would
  // otherwise land in March. A month beyond December rolls into the next year, so two ahead of
  // December gives February.
  const day = new Date(now.getFullYear(), now.getMonth() + ahead, 1);
  return day.toLocaleString('en-US', { month: 'short', year: 'numeric' });
}

const visits = (page: Page) => page.locator('app-plan-visits app-row');

/** The second Tuesday that the week bar reaches: the template has visits on Tuesdays. */
async function goToTuesday(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Later' }).click();
  await page.getByRole('button', { name: /^Tuesday/ }).click();
}

/**
 * Without `notes` the field stays as it is: the second submission passes none, and the back end is
 * still expected to hold those of the first.
 */
async function submit(page: Page, notes?: string): Promise<void> {
  await page.getByRole('button', { name: 'Submit' }).click();
  const plan = new FormModal(page, 'app-submission-popup');
  if (notes) await plan.input('Notes').fill(notes);
  await plan.sheet.getByRole('button', { name: 'Submit' }).click();
  await expect(plan.sheet).toBeHidden();
}

test('a month is planned offline, rejected, adjusted and approved', async ({
  isMobile,
  openBrowser,
  openDevice,
  request,
}) => {
  test.skip(!isMobile, 'He plans on his phone');
  // Triples the time limit: two users take turns, and several polls may last a minute each.
  test.slow();
  const server = new Server(request);
  const planned = month(2);
  let context = await openDevice('rep.sfa');
  let [page] = context.pages();
  await setNetwork(page, 'offline');
  await new SideMenu(page).goTo('My Visit Plans');
  await page.getByRole('button', { name: 'New Visit Plan' }).click();
  const plan = new FormModal(page, 'app-new-visit-plan');
  await plan.sheet.locator('ion-toggle').click();
  await plan.choose('Previous Visit Plans', month(0));
  await plan.sheet.getByRole('button', { name: 'Create' }).click();
  await new RecordList(page).open(planned);

  await goToTuesday(page);
  await expect(visits(page)).toHaveCount(3);
  await page.getByRole('button', { name: 'Add account' }).click();
  const accounts = page.locator('app-add-accounts');
  // The second account is ticked before the first. `added` is the name of the second, and it has
  // to stand at index 3, right after the three visits of the template: accounts join in the order
  // of the ticks.
  for (const place of [1, 0]) await accounts.getByRole('checkbox').nth(place).click();
  const added = await accounts.getByRole('checkbox').nth(1).locator('strong').innerText();
  await accounts.getByRole('button', { name: 'Add to plan' }).click();
  await expect(visits(page)).toHaveCount(5);
  await expect(visits(page).nth(3)).toContainText(added);
  await page.getByRole('button', { name: 'Change the order' }).click();
  // Moves the account from index 3 to 0, one place per key press. Each round waits for the new
  // place, since the next press goes to the handle at that index.
  for (const place of [3, 2, 1]) {
    await page.getByRole('button', { name: 'Move with the arrow keys' }).nth(place).press('ArrowUp');
    await expect(visits(page).nth(place - 1)).toContainText(added);
  }
  await submit(page, 'All of Győr');

  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  await page.goto('/?version=sfa');
  await new SideMenu(page).goTo('My Visit Plans');
  const mine = new RecordList(page);
  await expect(mine.row(planned)).toContainText('Not in approval yet');
  await mine.open(planned);
  await goToTuesday(page);
  await expect(visits(page)).toHaveCount(5);
  await expect(visits(page).first()).toContainText(added);
  // Whoever changes what he has submitted has to submit it again.
  const removeFirst = async () => {
    await visits(page).first().getByRole('button', { name: 'Remove' }).click();
    await page.locator('app-confirm-dialog').getByRole('button', { name: 'OK' }).click();
  };
  await removeFirst();
  await expect(page.getByText('it is a draft again')).toBeVisible();
  await expect(visits(page)).toHaveCount(4);
  await submit(page);
  await setNetwork(page, 'online');
  // Undefined until the plan has reached the back end; the poll then simply asks again.
  const find = async () => (await server.rows('visit_plans', { owner_id: REPRESENTATIVE, name: planned }))[0];
  await expect.poll(find, { timeout: 60_000 }).toMatchObject({ approval_status_id: IN_APPROVAL, notes: 'All of Győr' });
  const { uuid, number_total_visits } = await find();
  // The plan's own total has to agree with the visits that arrived with it.
  expect(await server.rows('visits', { visit_plan_uuid: uuid })).toHaveLength(number_total_visits as number);

  const [office] = (await openDevice('manager.sfa')).pages();
  // The manager's device synchronises first, or it would show the plan as it was before the last
  // hand-over. The row is picked by month and by name, as the list is that of a team.
  const decide = async (decision: string) => {
    await new SideMenu(office).synchronise();
    await new SideMenu(office).goTo("My Team's Visit Plans");
    await new RecordList(office).rows.filter({ hasText: planned }).filter({ hasText: 'Bence Fülöp' }).getByRole('button').click(); // prettier-ignore
    await expect(office.locator('app-approval-popup')).toContainText('All of Győr');
    await office.locator('app-approval-popup').getByRole('button', { name: decision }).click();
  };
  await decide('Reject');
  // 22 characters a hundred times make a reason of 2,200. The dialog that shows it later must
  // still keep its "Adjust" button wholly in view.
  await office.getByLabel('Please enter a reason').fill('Too much on Tuesdays. '.repeat(100));
  await office.locator('app-confirm-dialog').getByRole('button', { name: 'Ok' }).click();
  await expect.poll(find, { timeout: 60_000 }).toMatchObject({ approval_status_id: REJECTED });

  await new SideMenu(page).synchronise();
  await new SideMenu(page).goTo('My Visit Plans');
  await mine.open(planned);
  const rejection = page.locator('app-confirm-dialog');
  await expect(rejection).toContainText('Rejected by Katalin Barta');
  await expect(rejection).toContainText('Too much on Tuesdays');
  await expect(rejection.getByRole('button', { name: 'Adjust' })).toBeInViewport({ ratio: 1 });
  await rejection.getByRole('button', { name: 'Adjust' }).click();
  await goToTuesday(page);
  await removeFirst();
  await expect(visits(page)).toHaveCount(3);
  await submit(page);
  // One visit fewer than in the first submission. The status alone could not tell whether the
  // adjusted list of visits arrived too.
  await expect
    .poll(find, { timeout: 60_000 })
    .toMatchObject({ approval_status_id: IN_APPROVAL, number_total_visits: Number(number_total_visits) - 1 });

  await decide('Approve');
  await office.locator('app-confirm-dialog').getByRole('button', { name: 'Confirm' }).click();
  await expect.poll(find, { timeout: 60_000 }).toMatchObject({ approval_status_id: APPROVED });
});
