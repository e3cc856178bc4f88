import type { BrowserContext, Page, Response, Route } from '@playwright/test';
import { expect, test } from './fixtures';
import { LoginPage } from './pages/login-page';
import { RecordList } from './pages/record-list';
import { RecordPage } from './pages/record-page';
import { SideMenu } from './pages/side-menu';
import { Server } from './server';

// Each journey ends the app in the middle of something and opens it again: nothing may be lost or half written, and
// everything goes on by itself.

const DECO_REPRESENTATIVE = 1005;

/** Ends the page and its database worker at once, without a chance to write or close anything. */
async function kill(context: BrowserContext, page: Page): Promise<void> {
  const crash = page.waitForEvent('crash');
  void page.goto('chrome://crash').catch(() => undefined);
  await crash;
  await context.close();
}

/** Keeps requests waiting: `first` resolves to the first of them, `release` lets them all go on. */
async function hold(page: Page, which: (url: URL, method: string) => boolean) {
  const waiting: Route[] = [];
  let isOpen = false;
  await page.route(/\/backends\/api\//, async (route) => {
    const request = route.request();
    if (isOpen || !which(new URL(request.url()), request.method())) await route.fallback();
    else waiting.push(route);
  });
  const first = async () => {
    await expect.poll(() => waiting.length, { timeout: 90_000 }).toBeGreaterThan(0);
    return waiting[0];
  };
  const release = async () => {
    isOpen = true;
    await Promise.all(waiting.map((route) => route.continue()));
  };
  return { first, release };
}

/** The queue is empty, and its last job did not fail. */
async function expectAllDone(page: Page): Promise<void> {
  await expect(page.getByAltText('sync-ok')).toBeVisible({ timeout: 90_000 });
  await expect(page.getByRole('img', { name: /pending/i })).toBeHidden();
}

// What becomes of the data has nothing to do with the size of the screen.
test.skip(({ isMobile }) => !isMobile);

test('a first synchronisation that was killed starts again and completes', async ({ openBrowser }) => {
  test.slow();
  // The contacts come with several requests. Without the second answer those of the first must not be seen either.
  const isContacts = (url: URL) => url.pathname.endsWith('/api/contacts');
  const holdSecond = (page: Page) => {
    let asked = 0;
    return hold(page, (url) => isContacts(url) && ++asked > 1);
  };
  let context = await openBrowser();
  let [page] = context.pages();
  const login = new LoginPage(page);
  const broken = await holdSecond(page);
  await login.open();
  await login.logIn('rep.quorvane');
  await broken.first();
  await kill(context, page);

  context = await openBrowser();
  [page] = context.pages();
  const answers: Response[] = [];
  page.on('response', (answer) => isContacts(new URL(answer.url())) && answers.push(answer));
  const { first, release } = await holdSecond(page);
  await page.goto('/');
  await first();
  await new SideMenu(page).goTo('Contacts');
  await expect(page.getByText('Your data is on its way to this device.')).toBeVisible();
  await release();
  await expectAllDone(page);
  // What other journeys change meanwhile comes twice.
  const pages: { data: { uuid: string }[] }[] = await Promise.all(answers.map((answer) => answer.json()));
  const total = new Set(pages.flatMap(({ data }) => data.map(({ uuid }) => uuid))).size;
  await expect(page.locator('page-contacts .count')).toHaveText(total.toLocaleString('en'));
});

test('a new contact survives a kill after its save, and another while it is sent', async ({
  openBrowser,
  openDevice,
  request,
}, { project }) => {
  test.slow();
  const server = new Server(request);
  const name = `Kwast en Roller ${project.name}`;
  const texts = ['sap_id', 'axaptaid', 'general_email', 'general_phone', 'fax', 'website', 'searchterm', 'vat_number'];
  await server.add('accounts', {
    ...Object.fromEntries(texts.map((column) => [column, ''])),
    ...{ name, owner_id: DECO_REPRESENTATIVE, industry_id: 120001, status_id: 110001, approval_status_id: 590003 },
  });
  const isSent = (url: URL, method: string) => method === 'PATCH' && url.pathname.includes('/contacts/');

  let context = await openDevice('deco.quorvane');
  let [page] = context.pages();
  await new SideMenu(page).synchronise();
  const openAccount = async () => {
    const list = new RecordList(page);
    await new SideMenu(page).goTo('Account Management');
    await list.search(name);
    await expect(list.rows).toHaveCount(1);
    await list.open(name);
  };
  const contact = () => new RecordPage(page, 'page-contact-detail');

  await openAccount();
  await hold(page, isSent);
  const contacts = page.locator('app-card', { has: page.getByRole('heading', { name: 'Contacts', exact: true }) });
  await contacts.getByRole('button', { name: 'Add' }).click();
  await contact().input('First Name').fill('Sanne');
  await contact().input('Last Name').fill('de Wit');
  await contact().field('Language').getByRole('button').click();
  await page.getByText('Dutch').click();
  await contact().save();
  await kill(context, page);

  // The job goes on by itself. The back end stores the contact, but its answer never arrives.
  context = await openBrowser();
  [page] = context.pages();
  const { first } = await hold(page, isSent);
  await page.goto('/');
  const sent = await first();
  const { uuid } = sent.request().postDataJSON();
  await sent.fetch();
  expect(await server.row('contacts', uuid)).toMatchObject({ first_name: 'Sanne', last_name: 'de Wit' });
  await kill(context, page);

  context = await openBrowser();
  [page] = context.pages();
  await page.goto('/');
  await openAccount();
  const { id } = await server.row('contacts', uuid);
  await expect(new RecordList(page).row('Sanne de Wit')).toHaveCount(1);
  await new RecordList(page).open('Sanne de Wit');
  // With the second try it gets its number.
  const title = contact().sheet.getByRole('heading', { name: `(${String(id).padStart(9, '0')})` });
  await expect(title).toBeVisible({ timeout: 60_000 });
  await expectAllDone(page);
});
