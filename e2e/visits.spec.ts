/*
 * A visit is planned with a network and carried out without one: it is renamed, gets an attendee
 * and a task, and is checked in and out at a fixed position. The browser is then reopened to see
 * that the device kept it all, and a full synchronisation sends it. The visit's uuid, read from
 * the address, ties these parts together, from the page after the restart to the queries on the
 * back end.
 */
import type { BrowserContext, Locator, Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { RecordPage } from './pages/record-page';
import { SideMenu } from './pages/side-menu';
import { Server } from './server';

const COMPLETED = 350003;
const HERE = { latitude: 52.5125, longitude: 6.0944 };

/**
 * Needed by the first browser alone, as check-in and check-out both happen there. The back end
 * later has to return these coordinates as text.
 */
const locate = async (context: BrowserContext) => {
  await context.grantPermissions(['geolocation']);
  await context.setGeolocation(HERE);
};

/** Opens a field of a form and takes one of what it offers. */
async function choose(page: Page, form: Locator, field: string, choice: string | RegExp): Promise<void> {
  await form.locator('app-field').filter({ hasText: field }).getByRole('button').first().click();
  // The form can be a modal itself, so the last one is that of the field. Its offers come as a
  // list, as choices or as buttons, and the names of their entries are matched alike.
  const offer = page.locator('ion-modal').last().locator('app-paged-list, .choices, .buttons');
  // An entry is a button or a checkbox, depending on the field. `first()` lets a pattern such as
  // `/./` match them all and take the top one.
  await offer
    .getByRole('button', { name: choice })
    .or(offer.getByRole('checkbox', { name: choice }))
    .first()
    .click();
}

test('a visit planned in the calendar is carried out offline', async ({ openDevice, openBrowser, request }) => {
  let context = await openDevice('deco.quorvane');
  await locate(context);
  let [page] = context.pages();
  await new SideMenu(page).goTo('Activity Management');
  await page.getByRole('button', { name: 'Create Visit' }).click();
  const plan = page.locator('modal-new-visit');
  await choose(page, plan, 'Account', /./);
  // Choosing the account fills in a subject. Typing before that has happened could have the text
  // overwritten.
  await expect(plan.getByRole('textbox', { name: 'Subject' })).not.toHaveValue('');
  // The time makes the subject unique, so the row found below is not one of an earlier run.
  const subject = `Display ${Date.now()}`;
  await plan.getByRole('textbox', { name: 'Subject' }).fill(subject);
  await plan.getByRole('textbox', { name: 'Description' }).fill('Set it up');
  await choose(page, plan, 'Activity Types', 'Site inspection');
  // Several activity types can be ticked, so this field needs a confirmation that the others do
  // not.
  await page.locator('app-choice-dialog').getByRole('button', { name: 'Select' }).click();
  await plan.getByRole('button', { name: 'Save' }).click();
  await page.locator('page-activities app-row').filter({ hasText: subject }).getByRole('button').first().click();

  const visit = new RecordPage(page, 'page-visit-detail');
  await expect(visit.field('Status')).toContainText('Planned');
  // The last part of the path identifies the visit on the device and on the back end alike.
  const uuid = new URL(page.url()).pathname.split('/').at(-1)!;
  await setNetwork(page, 'offline');
  await visit.edit();
  await visit.input('Subject').fill(`${subject} again`);
  await visit.save();

  const card = (title: string) =>
    visit.sheet.locator('app-card').filter({ has: page.getByRole('heading', { name: title, exact: true }) });
  await card('Attendees').getByRole('button', { name: 'Add' }).click();
  const people = page.locator('modal-visit-attendee');
  await people.getByRole('radio', { name: 'Pieter van Houten' }).click();
  await people.getByRole('button', { name: 'Save' }).click();
  await expect(card('Attendees')).toContainText('Pieter van Houten');

  await card('Tasks').getByRole('button', { name: 'Add' }).click();
  const task = page.locator('page-new-task');
  await task.getByRole('textbox', { name: 'Subject' }).fill('Send the colour cards');
  await choose(page, task, 'Category', /./);
  await choose(page, task, 'Priority', /./);
  await choose(page, task, 'Due date', 'Select');
  await task.getByRole('button', { name: 'Save' }).click();
  await expect(card('Tasks')).toContainText('Send the colour cards');

  await visit.sheet.getByRole('button', { name: 'Check-in' }).click();
  await visit.sheet.getByRole('button', { name: 'Check-out' }).click();
  const end = page.locator('modal-visit-checkout');
  await end.getByRole('textbox', { name: 'Visit Notes' }).fill('Stands by the door');
  // Something was forgotten: the notes wait for the next check-out.
  await end.getByRole('button', { name: 'Close' }).click();
  await visit.sheet.getByRole('button', { name: 'Check-out' }).click();
  // The notes are not typed again: they have to come from the window that was closed, and are
  // looked for on the page and on the back end.
  await end.getByRole('button', { name: 'Check-out' }).click();
  await expect(visit.field('Status')).toContainText('Completed');

  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  await page.goto(`/activities/visit-detail/${uuid}`);
  const kept = page.locator('page-visit-detail');
  // Everything done offline is looked for at once, before the network is back.
  for (const text of [`${subject} again`, 'Completed', 'Stands by the door', 'Pieter van Houten', 'Send the colour']) {
    await expect(kept).toContainText(text);
  }

  await setNetwork(page, 'online');
  const menu = new SideMenu(page);
  await menu.open();
  await menu.panel.getByRole('button', { name: 'Full Sync' }).click();
  const server = new Server(request);
  await expect
    .poll(() => server.row('visits', uuid), { timeout: 60_000 })
    .toMatchObject({
      status_id: COMPLETED,
      visit_notes: 'Stands by the door',
      checkin_latitude: String(HERE.latitude),
      checkout_longitude: String(HERE.longitude),
      checkin_datetime: expect.any(String),
      checkout_datetime: expect.any(String),
    });
  // The task was made offline, yet on the back end it has to point to the visit by its numeric id,
  // which is read here by uuid.
  const { id } = await server.row('visits', uuid);
  // Other runs may have left tasks with the same subject, so one that belongs to this visit is
  // enough.
  await expect
    .poll(() => server.rows('tasks', { subject: 'Send the colour cards' }), { timeout: 60_000 })
    .toContainEqual(expect.objectContaining({ taskable_id: id }));
  // The calendar entry has to follow the new subject, and there must be just one.
  expect(await server.rows('calendar_events', { eventable_uuid: uuid })).toMatchObject([
    { subject: `${subject} again` },
  ]);
  // Pieter van Houten is the one attendee added here; the visit has one more besides him.
  await expect.poll(() => server.rows('attendees', { targetable_uuid: uuid }), { timeout: 60_000 }).toHaveLength(2);
});
