/*
 * Two journeys through contacts in the browser. The first changes phone numbers offline while the
 * same contacts change on the server, closes and reopens the browser, and then checks what a full
 * synchronisation makes of both sides. The second leaves a half-filled form in several ways and
 * expects to be asked each time. The steps of each build on one another, so their order matters.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { LoginPage } from './pages/login-page';
import { RecordList } from './pages/record-list';
import { RecordPage } from './pages/record-page';
import { SideMenu } from './pages/side-menu';
import { Server } from './server';

const REPRESENTATIVE = 1004;

/** Texts that no account is without. */
const TEXTS = ['sap_id', 'axaptaid', 'general_email', 'general_phone', 'fax', 'website', 'searchterm', 'vat_number'];
const ACCOUNT = {
  ...Object.fromEntries(TEXTS.map((name) => [name, ''])),
  ...{ owner_id: REPRESENTATIVE, industry_id: 120001, status_id: 110001, approval_status_id: 590003 },
};

/**
 * The icon that shows a finished synchronisation, looked up again at each use.
 */
const syncDone = (page: Page) => page.getByAltText('sync-ok');

test('a phone number changed offline reaches the back end', async ({ openBrowser, request }, { project }) => {
  test.slow();
  const server = new Server(request);
  // All journeys share the back end.
  const name = `Zonneveld Verf ${project.name}`;
  // The account and its contacts must exist before the login, so that the first synchronisation
  // brings them to the device.
  const { id: account_id } = await server.add('accounts', { ...ACCOUNT, name });
  const person = { account_id, language_id: 250001, job_title: 'Planner', phone: '+31 30 100 00 00' };
  const iris = await server.add('contacts', {
    ...person,
    first_name: 'Iris',
    last_name: 'Blom',
    full_name: 'Iris Blom',
  });
  const noor = await server.add('contacts', { ...person, first_name: 'Noor', last_name: 'Vos', full_name: 'Noor Vos' });

  let context = await openBrowser();
  let [page] = context.pages();
  const login = new LoginPage(page);
  await login.open();
  await login.logIn('rep.quorvane');
  await page.getByRole('button', { name: 'Synchronisation is running' }).click();
  await expect(page.getByRole('progressbar')).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();
  // Going offline is only of use once all data is on the device, hence the wait of up to a minute.
  await expect(syncDone(page)).toBeVisible({ timeout: 60_000 });

  // Reads the variable page when it is called, so it also works with the page of the reopened
  // browser.
  const openContact = async (contact: string) => {
    const list = new RecordList(page);
    await new SideMenu(page).goTo('Account Management');
    // Searches without the first four letters, as in 'eveld Verf', so a match inside the name has
    // to be found too.
    await list.search(name.slice(4));
    await expect(list.rows).toHaveCount(1);
    await list.open(name);
    await list.open(contact);
    return new RecordPage(page, 'page-contact-detail');
  };
  let contact = await openContact('Iris Blom');
  await setNetwork(page, 'offline');
  // For Iris the two sides touch different fields: job title on the server, phone on the device.
  // Both changes have to survive.
  await server.change('contacts', iris.uuid, { job_title: 'Owner' });
  await contact.edit();
  await contact.input('Phone').fill('+31 30 200 00 00');
  await contact.save();
  // The notice of the save keeps nobody from going on.
  await contact.sheet.getByRole('button', { name: 'Edit' }).click({ trial: true, timeout: 2000 });
  contact = await openContact('Noor Vos');
  await contact.edit();
  await contact.input('Phone').fill('+31 30 300 00 00');
  await contact.save();
  // For Noor both sides change the phone. The wait puts the server's change clearly after the one
  // on the device, and the later one is expected to win.
  await server.nextSecond();
  await server.change('contacts', noor.uuid, { phone: '+31 30 400 00 00' });

  // Closing the browser shows that changes not yet sent are kept on the device and not just in the
  // open page.
  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  await page.goto('/');
  contact = await openContact('Iris Blom');
  await expect(contact.field('Phone')).toContainText('+31 30 200 00 00');
  // The server still has the old number, so the new one on the screen can only come from the
  // device.
  expect(await server.row('contacts', iris.uuid)).toMatchObject({ phone: '+31 30 100 00 00' });

  // The form is left open with unsaved text during the synchronisation, which must not overwrite
  // it.
  await contact.edit();
  await contact.input('Initials').fill('I.');
  await setNetwork(page, 'online');
  const menu = new SideMenu(page);
  await menu.open();
  await menu.panel.getByRole('button', { name: 'Full Sync' }).click();
  // What the colleague has changed meanwhile is another field.
  await expect
    .poll(() => server.row('contacts', iris.uuid), { timeout: 90_000 })
    .toMatchObject({ phone: '+31 30 200 00 00', job_title: 'Owner' });
  await expect(syncDone(page)).toBeVisible();
  await expect(contact.input('Initials')).toHaveValue('I.');
  await contact.save();

  contact = await openContact('Noor Vos');
  // The device's +31 30 300 00 00 has given way to the later number from the server.
  await expect(contact.field('Phone')).toContainText('+31 30 400 00 00');
  expect(await server.row('contacts', noor.uuid)).toMatchObject({ phone: '+31 30 400 00 00' });
});

/**
 * Runs inside the page through evaluate, so it can use nothing from the scope of this file.
 */
function isFocusInSight(): boolean {
  const field = document.activeElement!;
  const { left, right, top, bottom } = field.getBoundingClientRect();
  // Asks what lies on top at the middle of the focused field. Something that covers it gives
  // another element, and a point outside the window gives null; contains answers false to both.
  return field.contains(document.elementFromPoint((left + right) / 2, (top + bottom) / 2));
}

test('what was typed into a form is not thrown away unasked', async ({ openDevice }) => {
  const [page] = (await openDevice('rep.quorvane')).pages();
  const menu = new SideMenu(page);
  const list = new RecordList(page);
  await menu.goTo('Contacts');
  await list.rows.first().getByRole('button').click();
  const contact = new RecordPage(page, 'page-contact-detail');

  // The second half of a double tap must not hit Save, which takes the place of Edit.
  await contact.sheet.getByRole('button', { name: 'Edit' }).dblclick();
  await contact.input('Initials').fill('X.Y.');

  // The keyboard of the device leaves little room, of which the name and Save take a part.
  const size = page.viewportSize()!;
  // A height of 400 stands for the room that is left above the keyboard.
  await page.setViewportSize({ width: size.width, height: 400 });
  await contact.input('Linkedin Profile Url').focus();
  // Steps backwards from a field further down, so the form has to scroll up each time and could
  // leave the field under the bar at the top.
  for (let fields = 0; fields < 12; fields++) {
    await page.keyboard.press('Shift+Tab');
    expect(await page.evaluate(isFocusInSight)).toBe(true);
  }
  await page.setViewportSize(size);

  await contact.field('Language').getByRole('button').click();
  await expect(page.getByRole('dialog')).toBeVisible();
  // With a dialog open, going back closes just the dialog; the form stays and no question is
  // asked.
  await page.goBack();
  await expect(page.getByRole('dialog')).toBeHidden();

  const question = page.locator('app-confirm-dialog');
  // Kept as functions so that each is carried out in its turn, after the question of the one
  // before has been answered.
  const ways = [
    () => page.goBack(),
    () => page.getByRole('button', { name: 'Back' }).click(),
    () => menu.goTo('Account Management'),
    () => menu.logOut(),
  ];
  for (const leave of ways) {
    await leave();
    await question.getByRole('button', { name: 'Keep editing' }).click();
    await expect(question).toBeHidden();
    // Two of the ways open the side menu, which has to be closed again when the user stays.
    await expect(menu.panel).toBeHidden();
    await expect(contact.input('Initials')).toHaveValue('X.Y.');
  }
  // The same step back as before, now answered with Discard, has to lead to the list.
  await page.goBack();
  await question.getByRole('button', { name: 'Discard' }).click();
  await expect(page).toHaveURL('/contacts');
  await expect(list.rows.first()).toBeVisible();
});
