/*
 * A manager's team figures are followed from a slow first answer to a restart without a network.
 * The test holds the request back to see the loading state, lets it go, filters by one user, then
 * reopens the browser offline and expects the stored figures with their age. The text of the
 * unfiltered figures is the yardstick for both later comparisons.
 */
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { SideMenu } from './pages/side-menu';

test.skip(({ isMobile }) => isMobile);

test('the figures of a team stay on the device, with their time', async ({ openDevice, openBrowser }) => {
  let context = await openDevice('manager.sfa');
  let [page] = context.pages();
  let answer!: () => void;
  // The executor runs at once, so `answer` is set before anything calls it. The route waits on
  // this promise until then.
  const held = new Promise<void>((resolve) => (answer = resolve));
  await page.route('**/visit-plan-dashboard-data', (route) => held.then(() => route.continue()));
  // While the back end hangs, its user goes on working elsewhere.
  for (const screen of ['Visit Dashboard', 'Agenda', 'Visit Dashboard']) await new SideMenu(page).goTo(screen);
  // A function, because `page` is replaced after the restart.
  const dashboard = () => page.locator('app-visits-dashboard');
  // Zeros would say that nobody was visited.
  await expect(dashboard().locator('app-list-state')).toContainText('Loading');
  await expect(dashboard().locator('app-figures')).toBeHidden();
  answer();
  await expect(dashboard().getByRole('img', { name: /Bence Fülöp: [1-9]/ })).toBeVisible();
  const team = await dashboard().locator('app-figures').innerText();
  await dashboard().getByRole('button', { name: 'Filter' }).click();
  await page.getByRole('radiogroup', { name: 'Users' }).getByRole('radio', { name: 'Bence Fülöp' }).click();
  await expect(dashboard().locator('app-figures')).not.toHaveText(team, { useInnerText: true });
  await expect(dashboard().locator('app-team-bars')).toBeHidden();

  await setNetwork(page, 'offline');
  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  // Three hours of 3,600,000 ms are added, so the stored figures look that old without any
  // waiting.
  await page.clock.setFixedTime(Date.now() + 3 * 3_600_000);
  await page.goto('/?version=sfa');
  await new SideMenu(page).goTo('Visit Dashboard');
  await expect(dashboard()).toContainText('3 hours ago');
  await expect(dashboard().locator('app-figures')).toHaveText(team, { useInnerText: true });
  await dashboard().getByRole('button', { name: 'Refresh this data' }).click();
  await expect(page.getByText('The figures could not be refreshed.')).toBeVisible();
  // A failed refresh must leave the old time standing.
  await expect(dashboard()).toContainText('3 hours ago');
});
