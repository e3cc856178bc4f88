/*
 * Takes visits through three journeys: checked out offline on a phone, moved from a whole day to
 * fixed hours, and held by telephone on a desktop. Each works through VisitPage and then polls the
 * server's rows, since changes arrive there later than on the screen. The first two also close
 * their context and look at the visit again in a new one, so what counts must outlive the page.
 * Where a page is replaced, the page objects built on it are made anew.
 */
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { FormModal } from './pages/form-modal';
import { SideMenu } from './pages/side-menu';
import { VisitPage } from './pages/visit-page';
import { Server } from './server';

/**
 * These are values of status_id in visits.
 */
const [IN_PROGRESS, COMPLETED] = [350002, 350003];
const PLANNER = 1022;
const HERE = { latitude: 18.5204, longitude: 73.8567 };

/**
 * Days are counted as 24 hours from this moment, and a negative number goes back: -1 is this time
 * yesterday.
 */
const dayAfter = (days: number) => new Date(Date.now() + days * 86_400_000);

test('a visit ends the one that was left open, and is completed offline', async ({
  isMobile,
  openBrowser,
  openDevice,
  request,
}) => {
  test.skip(!isMobile);
  const server = new Server(request);
  let context = await openDevice('planner.sfa');
  // Permission and position are set before the check-in, which sends them along.
  await context.grantPermissions(['geolocation']);
  await context.setGeolocation(HERE);
  let [page] = context.pages();
  let visit = new VisitPage(page);
  await visit.open('09:00');
  await visit.button('Check in').click();
  await expect(visit.sheet.locator('app-survey-card')).toContainText('Shelf check');
  // The server gives coordinates as text, so the number 18.5204 is compared as "18.5204".
  await expect.poll(() => server.row('visits', visit.uuid)).toMatchObject({ status_id: IN_PROGRESS, checkin_latitude: String(HERE.latitude) }); // prettier-ignore
  const yesterday = dayAfter(-1).toISOString().slice(0, 10);
  // Checking in here closes the visit left open earlier, at the last second of yesterday by UTC.
  // Other visits closed in the same way may stand in the answer too.
  await expect
    .poll(() => server.rows('visits', { owner_id: PLANNER, checked_out_automatically: 1 }))
    .toContainEqual(expect.objectContaining({ status_id: COMPLETED, checkout_datetime: `${yesterday} 23:59:59` }));

  await setNetwork(page, 'offline');
  await visit.button('Check out').click();
  // The time makes the notes differ from run to run, so that the last check cannot match older
  // ones.
  const notes = `Wants more blue ${Date.now()}`;
  const end = page.locator('visit-checkout');
  await end.getByRole('textbox', { name: 'Notes' }).fill(notes);
  await end.getByRole('button', { name: 'Check out' }).click();
  await expect(page).toHaveURL('/sfa-talu/agenda');

  // From here on the check-out made offline has to come from what the browser has kept.
  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  // He is still logged in, and so his edition opens at any address.
  await page.goto('/');
  visit = new VisitPage(page);
  await visit.open('09:00');
  await expect(visit.sheet).toContainText('Completed');
  await expect(visit.button('Reopen')).toBeEnabled();
  await setNetwork(page, 'online');
  // Notes and longitude together show that the check-out was sent later with the text and the
  // position it was given offline.
  await expect
    .poll(() => server.row('visits', visit.uuid), { timeout: 60_000 })
    .toMatchObject({ status_id: COMPLETED, visit_notes: notes, checkout_longitude: String(HERE.longitude) });
});

test('a visit for the whole day gets company, then another day', async ({ isMobile, openDevice, request }) => {
  test.skip(!isMobile);
  const server = new Server(request);
  let context = await openDevice('planner.sfa');
  let [page] = context.pages();
  let visit = new VisitPage(page);
  await visit.open('All day');
  await visit.button('Add attendees').click();
  const people = page.locator('app-add-attendees');
  // Picks the first row that fits and gives back its text. The contact is chosen with /./, which
  // fits whoever comes first, so the name is known only afterwards.
  const add = async (kind: 'Users' | 'Contacts', picker: string, name: string | RegExp) => {
    await people.locator('app-chosen-rows', { hasText: kind }).getByRole('button').first().click();
    const row = page.locator(picker).getByRole('checkbox', { name }).first();
    await row.click();
    // The text is read before "Select", while the row is still on the screen.
    const chosen = await row.innerText();
    await page.locator(picker).getByRole('button', { name: 'Select' }).click();
    return chosen;
  };
  const manager = await add('Users', 'app-users-selector', 'Katalin Barta');
  const contact = await add('Contacts', 'app-contacts-selector', /./);
  await people.getByRole('button', { name: 'Save' }).click();
  await expect(visit.card('Attendees')).toContainText(contact);
  await expect(visit.card('Date and time')).toContainText('All day');
  // A function rather than a value, so that each poll asks the server again.
  const event = () => server.rows('calendar_events', { eventable_uuid: visit.uuid });
  // Other rows, such as the one for the chosen manager, may stand beside these two.
  await expect
    .poll(() => server.rows('attendees', { targetable_uuid: visit.uuid }), { timeout: 60_000 })
    .toEqual(
      expect.arrayContaining([
        expect.objectContaining({ attendable_id: PLANNER, attendee_type_id: 2700003, deleted_at: null }),
        expect.objectContaining({ attendable_type: expect.stringContaining('Contact') }),
      ]),
    );
  // An array in toMatchObject must have the same length, so there is exactly one event. The same
  // check after the move shows that it was changed and not doubled.
  expect(await event()).toMatchObject([{ is_all_day_event: 1 }]);

  await visit.button('Reschedule').click();
  const times = new FormModal(page, 'reschedule');
  await page.locator('reschedule app-field', { hasText: 'Start date' }).getByRole('button').click();
  const wheels = page.locator('app-date-choice');
  // This is a formatter, not a day. It begins with the number of the day, which is all that is
  // compared with the picker below.
  const tomorrow = new Intl.DateTimeFormat('en-GB', { timeZone: 'Asia/Kolkata', day: 'numeric', month: 'long', year: 'numeric' }); // prettier-ignore
  await wheels.locator('ion-datetime').evaluate(
    (element, value) => {
      // Setting the value is not enough for the app to notice, so the event of a user's choice is
      // sent by hand.
      Object.assign(element, { value });
      element.dispatchEvent(new CustomEvent('ionChange', { detail: { value } }));
    },
    dayIn('Asia/Kolkata', 1),
  );
  await expect(wheels.locator('output')).toContainText(tomorrow.format(dayAfter(1)).split(' ')[0]);
  await wheels.getByRole('button', { name: 'Select' }).click();
  await times.choose('Start time', '10:00');
  await times.save();
  const day = dayIn('Asia/Kolkata', 1);
  // Only the start was chosen; the end follows an hour later.
  await expect(visit.card('Date and time')).toContainText(`${day} 10:00 - 11:00`);
  // The server keeps UTC, and Asia/Kolkata is five and a half hours ahead: 10:00 there becomes
  // 04:30, and 11:00 becomes 05:30.
  await expect.poll(event).toMatchObject([{ start: `${day} 04:30:00`, end: `${day} 05:30:00`, is_all_day_event: 0 }]);

  const { uuid } = visit;
  await context.close();
  context = await openDevice('planner.sfa');
  [page] = context.pages();
  // Left too soon, the screen would take the wish for it along.
  await new SideMenu(page).synchronise();
  await page.goto(`/sfa-talu/visit-detail/${uuid}`);
  visit = new VisitPage(page);
  await expect(visit.card('Date and time')).toContainText(`${day} 10:00 - 11:00`);
  // The first name was not added by this test, the other two were, and all must still be there.
  for (const name of ['Anjali Deshmukh', manager, contact]) await expect(visit.card('Attendees')).toContainText(name);
});

test('a visit by telephone brings a contract, a stock count and an order', async ({
  isMobile,
  openDevice,
  request,
}) => {
  test.skip(isMobile);
  const server = new Server(request);
  const context = await openDevice('telesales.sfa');
  const [page] = context.pages();
  const visit = new VisitPage(page);
  await visit.open('09:00');
  await visit.button('Check in with call').click();
  // The account of the visit ties the rest together: contracts are counted for it, and the order
  // must carry it.
  const { account_id } = await server.row('visits', visit.uuid);
  const contracts = () => server.rows('sales_promo_contracts', { account_id: account_id as number });
  const before = (await contracts()).length;
  await visit.add('TeleSales Promotion Contracts');
  const offered = page.locator('app-sales-promo-selector');
  await offered.getByRole('radio', { name: 'Value bonus' }).click();
  await offered.getByRole('button', { name: 'Select' }).click();
  await expect(visit.card('TeleSales Promotion Contracts')).toContainText('Value bonus');

  await visit.sheet.locator('app-account-stock-history').getByRole('button', { name: 'Stock count' }).click();
  const count = page.locator('app-account-stock-history-info');
  // Taken from the clock, the levels differ between runs, such as 417 and 418, so older stock
  // counts are unlikely to match.
  const levels = [Date.now() % 1000, (Date.now() % 1000) + 1];
  for (const [place, level] of levels.entries()) {
    await count.locator('app-card').nth(place).getByRole('textbox').first().fill(String(level));
  }
  // Closing with unsaved levels raises a question. "Keep editing" must leave them in place, as
  // they are saved next.
  await count.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'Keep editing' }).click();
  await count.getByRole('button', { name: 'Save' }).click();
  await expect(count).toBeHidden();

  // Kept here, because the next step leaves the visit for the order.
  const { uuid } = visit;
  await visit.sheet.getByRole('button', { name: 'Order taking' }).click();
  await expect(page).toHaveURL(/order-detail/);
  const order = new URL(page.url()).pathname.split('/').at(-1)!;
  await expect.poll(() => server.row('direct_orders', order), { timeout: 60_000 }).toMatchObject({ account_id });
  // A check-in by call records no position, so the latitude stays null.
  await expect.poll(() => server.row('visits', uuid)).toMatchObject({ status_id: IN_PROGRESS, checked_in_with_call: 1, checkin_latitude: null }); // prettier-ignore
  await expect
    .poll(async () =>
      (await server.rows('account_stock_histories', { visit_uuid: uuid })).map((row) => row['stock_level']),
    )
    .toEqual(expect.arrayContaining(levels));
  // Order and stock count have arrived by now, but the contract has not. It waits for the full
  // sync below, which raises the number by one.
  expect(await contracts()).toHaveLength(before);

  await page.goto('/dashboard');
  const menu = new SideMenu(page);
  await menu.open();
  await menu.panel.getByRole('button', { name: 'Full Sync' }).click();
  await expect.poll(async () => (await contracts()).length, { timeout: 90_000 }).toBe(before + 1);
});

/** "YYYY-MM-DD" there, so many days from now. */
const dayIn = (timeZone: string, days: number) => new Intl.DateTimeFormat('sv-SE', { timeZone }).format(dayAfter(days));
