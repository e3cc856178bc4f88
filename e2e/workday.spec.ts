/*
 * A working day is begun with a mileage, gets an unplanned visit, survives a restart of the
 * browser and is ended with a lower mileage. The network comes on at the end, when the back end is
 * asked for the day, the visit's calendar entry and its attendee. The start mileage links these
 * parts: it is the key for finding the day and is part of the visit's subject.
 */
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { FormModal } from './pages/form-modal';
import { SideMenu } from './pages/side-menu';
import { WorkdayWindow } from './pages/workday-window';
import { Server } from './server';

const MANAGER = 1012;

// Only a tablet has something beside the window.
test.skip(({ isMobile }) => isMobile);

test('a working day without a network, from its first to its last mile', async ({
  openDevice,
  openBrowser,
  request,
}) => {
  let context = await openDevice('planner.sfa', 'morning');
  let [page] = context.pages();
  const workday = new WorkdayWindow(page);
  await expect(workday.window).toBeVisible();
  // Neither a click beside the window nor Escape may close it, since the day is begun in that same
  // window afterwards.
  await page.mouse.click(10, 300);
  await page.keyboard.press('Escape');
  // Lies between 60,000 and 69,999 and changes with the clock, so that runs can hardly share a day
  // or a subject.
  const mileage = 60_000 + (Date.now() % 10_000);
  await workday.begin(String(mileage));

  await new SideMenu(page).goTo('Agenda');
  const adhoc = page.getByRole('button', { name: 'Plan ad-hoc visit' });
  await adhoc.click();
  const visit = new FormModal(page, 'app-adhoc-visit');
  await visit.sheet.locator('app-field', { hasText: 'Account' }).getByRole('button').click();
  const accounts = page.locator('app-accounts-filter-modal');
  const account = await accounts.getByRole('radio').first().locator('strong').innerText();
  await accounts.getByRole('radio').first().click();
  await accounts.getByRole('button', { name: 'Select' }).click();
  const subject = `Colours ${mileage}`;
  // The app suggests a subject by itself; filling the field before that could lose the text.
  await expect(visit.input('Subject')).not.toHaveValue('');
  await visit.input('Subject').fill(subject);
  await visit.choose('Start time', '14:00');
  // Nobody sets the end: it follows the start by an hour.
  await expect(visit.sheet.locator('app-field', { hasText: 'End time' })).toContainText('15:00');
  await visit.sheet.getByRole('button', { name: 'Users' }).click();
  await page.locator('app-users-selector').getByRole('checkbox', { name: 'Katalin Barta' }).click();
  await page.locator('app-users-selector').getByRole('button', { name: 'Select' }).click();
  const ok = visit.sheet.getByRole('button', { name: 'Ok' });
  // A double tap, whose second half meets the window while it leaves.
  await ok.evaluate((button: HTMLElement) =>
    addEventListener('ionModalWillDismiss', () => requestAnimationFrame(() => button.click()), { once: true }),
  );
  // The listener above is in place before this click. The second click comes one frame after the
  // window begins to leave, and the single calendar entry expected at the end shows that it
  // planned nothing more.
  await ok.click();
  await expect(visit.sheet).toBeHidden();
  // It was disabled while its window stood open. Whoever uses the keyboard goes on there.
  await expect(adhoc).toBeFocused();
  // Looks the row up on the current `page`, so it also serves after the restart.
  const planned = () =>
    page.locator('app-agenda-week app-row').filter({ hasText: '14:00' }).filter({ hasText: account });
  await expect(planned()).toBeVisible();

  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  await page.goto('/?version=sfa');
  await new SideMenu(page).goTo('Agenda');
  await expect(planned()).toBeVisible();

  await new SideMenu(page).goTo('Workday Information');
  const form = page.locator('app-workday-form');
  // One below the start mileage, which makes a comment compulsory: the first confirmation has to
  // be refused.
  await form.getByRole('textbox', { name: 'End mileage' }).fill(String(mileage - 1));
  await form.getByRole('button', { name: 'Confirm' }).click();
  await expect(form).toContainText('Comments is required');
  await form.getByRole('textbox', { name: 'Comments' }).fill('Another car');
  await form.getByRole('button', { name: 'Confirm' }).click();
  await page.getByRole('button', { name: 'yes' }).click();
  await expect(form).toContainText('End comments');

  await setNetwork(page, 'online');
  const server = new Server(request);
  await expect
    .poll(() => server.rows('workday_information', { start_mileage: mileage }), { timeout: 60_000 })
    .toMatchObject([{ end_mileage: mileage - 1, end_notes: 'Another car' }]);
  await expect.poll(() => server.rows('calendar_events', { subject }), { timeout: 60_000 }).toHaveLength(1);
  const [{ eventable_uuid }] = await server.rows('calendar_events', { subject });
  // The user picked in the window has to be the sole attendee on the back end.
  await expect
    .poll(() => server.rows('attendees', { targetable_uuid: String(eventable_uuid) }), { timeout: 60_000 })
    .toMatchObject([{ attendable_id: MANAGER }]);
});
