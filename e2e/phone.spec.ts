import type { Page } from '@playwright/test';
import { expect, prepareDevice, test } from './fixtures';
import { SideMenu } from './pages/side-menu';
import { SurveyPage } from './pages/survey-page';
import { Phone } from './phone/phone';
import { Server } from './server';

// The same errand on a phone of each system: a visit to a store, without a network. What differs between them is tried on
// the way.

const USER = 'stores.quorvane';
const [PLANNED, STORES] = [350001, 1021];
const ELSEWHERE = { latitude: 52.0907, longitude: 5.1214 };

// Phones are phones.
test.skip(({ isMobile }) => !isMobile);

/** A visit of one journey alone, and where its store lies. */
async function addVisit(server: Server) {
  const [{ account_id, visit_plan_id, visit_plan_uuid }] = await server.rows('visits', { owner_id: STORES, status_id: PLANNED }); // prettier-ignore
  const plan = { visit_plan_id, visit_plan_uuid };
  const visit = await server.add('visits', { ...plan, account_id, owner_id: STORES, status_id: PLANNED });
  const [{ lat, lon }] = await server.rows('addresses', { account_id: Number(account_id), main_address: 1 });
  return { uuid: visit.uuid, store: { latitude: Number(lat), longitude: Number(lon) } };
}

const openVisit = (page: Page, uuid: string) => page.goto(`/sfa/visit-execution/visit-detail/${uuid}`);

/** The back end has the check-in with this place, and a photo that is no larger than it needs to be. */
async function expectSent(page: Page, server: Server, uuid: string, { latitude }: { latitude: number }) {
  await new SideMenu(page).synchronise();
  const photos = () => server.rows('attachments', { related_model_uuid: uuid });
  await expect.poll(async () => (await photos()).length, { timeout: 90_000 }).toBe(1);
  // Kept on the grid of a map that lies up to a kilometre beside.
  const place = async () => Number((await server.row('visits', uuid))['checkin_latitude']);
  await expect.poll(place, { timeout: 60_000 }).toBeCloseTo(latitude, 1);
  const size = await page.evaluate(
    async (photo) => {
      const file = await fetch(`/backends/api/api/attachments/${photo}/download`);
      const { width, height } = await createImageBitmap(await file.blob());
      return [width, height];
    },
    (await photos())[0].uuid,
  );
  expect(size).toEqual([800, 600]);
}

test('on Android a store is visited offline, and the back button leads back', async ({ openBrowser, request }) => {
  test.slow();
  const server = new Server(request);
  const { uuid, store } = await addVisit(server);
  const phone = new Phone('android', ELSEWHERE);
  let context = await openBrowser();
  let page = await phone.open(context);
  await prepareDevice(page, USER);

  const menu = new SideMenu(page);
  await menu.goTo('Store List');
  await menu.open();
  // It does not close as long as it opens.
  await expect.poll(() => menu.panel.evaluate((panel: HTMLIonMenuElement) => panel.isOpen())).toBe(true);
  await phone.pressBack();
  await expect(menu.panel).toBeHidden();
  await expect(page).toHaveURL(/store-list/);
  // As long as the app answers one press, it takes no other.
  const pressUntil = (check: () => Promise<void>) =>
    expect(async () => {
      await phone.pressBack();
      await check();
    }).toPass({ timeout: 30_000 });
  await pressUntil(() => expect(page).toHaveURL('/dashboard', { timeout: 2_000 }));
  await expect(page.locator('app-page-dashboard')).toBeVisible();
  await pressUntil(() => expect.poll(() => phone.isAside, { timeout: 2_000 }).toBe(true));

  await phone.setNetwork('offline');
  await openVisit(page, uuid);
  await expect(page.getByText('from the store.')).toBeVisible();
  await phone.position.find(store);
  await expect(page.getByText('You are 0 m from the store.')).toBeVisible();
  await page.getByRole('button', { name: 'Check in' }).click();
  await new SurveyPage(page).tick('Is our display in place?', 'Yes');
  await context.close();

  context = await openBrowser();
  page = await phone.open(context);
  await openVisit(page, uuid);
  await expect(page.getByRole('img', { name: 'Store photo' })).toBeVisible();
  await phone.setNetwork('online');
  await expectSent(page, server, uuid, store);
});

test('on an iPhone a store is visited offline, also when the system ends the page meanwhile', async ({
  openBrowser,
  request,
}) => {
  test.slow();
  const server = new Server(request);
  const { uuid, store } = await addVisit(server);
  const phone = new Phone('ios', ELSEWHERE);
  let context = await openBrowser();
  let page = await phone.open(context);
  await prepareDevice(page, USER);

  await phone.setNetwork('offline');
  await openVisit(page, uuid);
  await page.getByRole('button', { name: 'Check in' }).click();
  // Until now it knows only where it was before.
  await phone.position.find(store);
  const survey = new SurveyPage(page);
  await survey.type('Shelf metres for our brands', '12');
  await survey.tick('Is our display in place?', 'Yes');
  await page.reload();
  await expect(survey.question('Shelf metres for our brands').getByRole('textbox')).toHaveValue('12');
  await context.close();

  context = await openBrowser();
  page = await phone.open(context);
  await openVisit(page, uuid);
  await expect(page.getByRole('img', { name: 'Store photo' })).toBeVisible();
  await phone.setNetwork('online');
  await expectSent(page, server, uuid, store);
});
