/*
 * Runs two tests of work in the stores, with the browser's position fixed by the settings for the
 * whole file. In the first, which needs isMobile, a visit is checked in, surveyed and checked out
 * offline with a restart halfway; once online, its rows are awaited on the server, and a manager
 * then asks for the visit on another device. The second runs where isMobile is not set: it picks a
 * store without a position from the server's data, finds it through its contact, and sets its
 * position to where the browser stands.
 */
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { RecordList } from './pages/record-list';
import { RecordPage } from './pages/record-page';
import { SideMenu } from './pages/side-menu';
import { Server } from './server';

const COMPLETED = 350003;
const HERE = { latitude: 52.3808, longitude: 4.6368 };

// With the permission granted beforehand, no prompt of the browser holds up the check-in or the
// update of a location.
test.use({ permissions: ['geolocation'], geolocation: HERE });

test('a store visit is carried out without a network, and the manager sees what was done', async ({
  openDevice,
  openBrowser,
  request,
  isMobile,
}) => {
  test.skip(!isMobile);
  let context = await openDevice('stores.quorvane');
  let [page] = context.pages();
  await page.goto('/sfa/visit-execution');
  // The list is opened while there is a network; everything from opening the visit to checking out
  // happens without one.
  await setNetwork(page, 'offline');
  // A second attempt finds the back end as the first one left it.
  await page.locator('app-visit-execution app-row a').nth(test.info().retry).click();
  await page.waitForURL('**/visit-detail/*');
  // The last part of the path is the visit's uuid: ".../visit-detail/abc" gives "abc". It is
  // needed to come back to the visit after the restart and to find its rows on the server.
  const uuid = new URL(page.url()).pathname.split('/').at(-1)!;
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Check in' }).click();
  await (await chooser).setFiles({ name: 'store.png', mimeType: 'image/png', buffer: await page.screenshot() });

  // Assigned again after the restart and once more for the manager's page. The helper answer reads
  // the variable when it is called, so it always searches the survey that was assigned last.
  let survey = page.locator('page-survey-answer');
  const answer = (question: string) => survey.locator('app-survey-question').filter({ hasText: question });
  await answer('Is our display in place?').getByRole('radio', { name: 'Yes' }).click();
  // A phone that loads the app anew here would take the address for that of a file.
  expect(new URL(page.url()).pathname).not.toContain('.');
  await answer('Shelf metres').getByRole('textbox').fill('12');
  // Save leaves the survey open, with one question still to be answered after the restart. Only
  // Finalize closes it, after which the button reads "View survey".
  await survey.getByRole('button', { name: 'Save' }).click();

  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  // Goes straight to the visit by its address, so the photo and the 12 must come from what the
  // device kept and not from the state of the closed page.
  await page.goto(`/sfa/visit-execution/visit-detail/${uuid}`);
  await expect(page.getByRole('img', { name: 'Store photo' })).toBeVisible();
  await page.getByRole('button', { name: 'Answer survey' }).click();
  survey = page.locator('page-survey-answer');
  await expect(answer('Shelf metres').getByRole('textbox')).toHaveValue('12');
  await answer('How well did the visit go?').getByRole('textbox').fill('9');
  await survey.getByRole('button', { name: 'Finalize' }).click();
  // Without exact, a name matches as part of a longer one and regardless of case, so "OK" could
  // hit other buttons as well.
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await page.getByRole('button', { name: 'Check out' }).click();
  await expect(page.getByRole('button', { name: 'View survey' })).toBeVisible();

  await setNetwork(page, 'online');
  const server = new Server(request);
  // Both times must be strings, so a null in either keeps the poll going even if the status is
  // already right.
  await expect
    .poll(() => server.row('visits', uuid), { timeout: 60_000 })
    .toMatchObject({
      status_id: COMPLETED,
      checkin_datetime: expect.any(String),
      checkout_datetime: expect.any(String),
    });
  // Attachments refer to the visit by its uuid but survey responses by its numeric id, so the row
  // is read again for that.
  const { id } = await server.row('visits', uuid);
  await expect
    .poll(() => server.rows('attachments', { related_model_uuid: uuid }), { timeout: 60_000 })
    .toHaveLength(1);
  const responses = () => server.rows('survey_responses', { respondable_id: id });
  // An array in toMatchObject must have the same length, so this asks for exactly one response,
  // and a complete one. The restart must not have made a second.
  await expect.poll(responses, { timeout: 60_000 }).toMatchObject([{ complete: 1 }]);
  const [response] = await responses();
  const answers = async () => {
    const rows = await server.rows('survey_answers', { survey_response_id: response.id });
    return rows.map((row) => row['answer']);
  };
  // Neither the order nor further answers matter, such as the one to the radio question; the 12
  // from before the restart and the 9 from after it must both be there.
  await expect.poll(answers, { timeout: 60_000 }).toEqual(expect.arrayContaining(['12', '9']));

  const [{ start }] = await server.rows('calendar_events', { eventable_uuid: uuid });
  const { account_id, visit_plan_uuid } = await server.row('visits', uuid);
  const [{ name }] = await server.rows('accounts', { id: account_id as number });
  const [office] = (await openDevice('stores-manager.quorvane')).pages();
  await new SideMenu(office).synchronise();
  await office.goto(`/sfa/visit-planning/visit-plan-detail/${visit_plan_uuid}`);
  // Characters 8 and 9 of the start are the day of the month, and Number drops a leading zero:
  // "07" becomes "7". The exact match below then keeps "7" from finding "17" or "27".
  const day = String(Number(String(start).slice(8, 10)));
  await office.locator('app-week-bar button', { has: office.getByText(day, { exact: true }) }).click();
  const visit = office
    .locator('page-visit-plan-detail app-row')
    .getByRole('button')
    .filter({ hasText: `${name}` });
  await visit.click();
  await office.getByRole('button', { name: 'Request', exact: true }).click();
  await expect(office.getByText('Visit data successfully retrieved')).toBeVisible({ timeout: 60_000 });
  // The same row is clicked a second time because the photo and the survey can be opened only
  // after the visit's data has been retrieved. The locator looks the row up anew for each click.
  await visit.click();
  await expect(office.getByRole('img', { name: 'Store photo' })).toBeVisible();
  await expect(office.getByRole('button', { name: 'Take another photo' })).toBeHidden();
  await office.getByRole('button', { name: 'View survey' }).click();
  survey = office.locator('page-survey-answer');
  // The manager can only read: the 12 stands there as text, and the survey has no text box at all.
  await expect(answer('Shelf metres')).toContainText('12');
  await expect(survey.getByRole('textbox')).toHaveCount(0);
});

test('a store without a position is found by its contact and put where the user stands', async ({
  openDevice,
  request,
  isMobile,
}) => {
  test.skip(isMobile);
  const server = new Server(request);
  // The filter is given the word 'null' as text, while the row read at the end holds a real null.
  // The store found must also have a main contact, as its name is what the test searches for.
  const [address] = await server.rows('addresses', { main_address: 1, lat: 'null' });
  const id = address['account_id'] as number;
  const [store] = await server.rows('accounts', { id });
  const [contact] = await server.rows('contacts', { account_id: id, account_main_contact: 1 });
  const name = String(store['name']);

  const context = await openDevice('stores.quorvane');
  const [page] = context.pages();
  await new SideMenu(page).goTo('Store List');
  const list = new RecordList(page);
  await list.search(String(contact['full_name']));
  await expect(list.row(name)).toBeVisible();
  await page.getByRole('button', { name: 'Filters' }).click();
  const filter = page.locator('app-store-filter');
  await filter.getByRole('button', { name: 'Store type' }).click();
  const types = page.locator('app-choice-dialog');
  // Turns the store's type into a place in the list: 950001 is the first checkbox, 950003 the one
  // at index 2. This holds only as long as the list shows the types by id without gaps.
  await types
    .getByRole('checkbox')
    .nth(Number(store['store_type_id']) - 950001)
    .check();
  await types.getByRole('button', { name: 'Select' }).click();
  await filter.getByRole('button', { name: 'Save' }).click();
  await list.row(name).getByRole('link').click();

  const { sheet } = new RecordPage(page, 'app-store-detail');
  await expect(sheet).toContainText('The position of this store is not known yet.');
  await sheet.getByRole('button', { name: 'Update location' }).click();
  await page.getByRole('button', { name: 'Ok', exact: true }).click();
  // The store was just put at the browser's own fixed position, so the distance must be zero.
  await expect(sheet).toContainText('You are 0 m from the store.');
  await sheet.getByRole('button', { name: 'Map view' }).click();
  await expect(page.frameLocator('iframe[title="Map"]').getByRole('button', { name })).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();

  const menu = new SideMenu(page);
  await menu.open();
  await menu.panel.getByRole('button', { name: 'Full Sync' }).click();
  // The new position goes into cn_lat and cn_lon, and lat has to stay null: what the user sets
  // does not overwrite the original field.
  await expect
    .poll(() => server.row('addresses', address.uuid), { timeout: 60_000 })
    .toMatchObject({ lat: null, cn_lat: expect.stringMatching(/^52\.38/), cn_lon: expect.stringMatching(/^4\.64/) });
});
