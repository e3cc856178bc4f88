/*
 * Describes a new surface offline, closes the browser before anything is saved, and expects the
 * half-filled form back after the restart. Only then is the surface saved, still offline, sent
 * once there is a network, and at last deleted offline as well. At each stage the page must show
 * the change at once while the server follows later, together with the filter and pre-treatment
 * rows that belong to the surface.
 */
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { RecordPage } from './pages/record-page';
import { addSpecification, openSpecification, openTab } from './pages/specification';
import { Server } from './server';

test('a surface is described on the scaffold, across a restart', async ({
  isMobile,
  openBrowser,
  openDevice,
  request,
}) => {
  test.skip(isMobile, 'Specifiers carry a tablet up the scaffold.');
  const server = new Server(request);
  const name = 'Scaffold mill';
  // The specification is made with this part, which is what gives the tab its "Add Window frames"
  // link.
  await addSpecification(server, name, 'Window frames');
  let context = await openDevice('specifier.quorvane');
  let [page] = context.pages();
  await openSpecification(page, name, true);
  await openTab(page, 'Surfaces');
  await setNetwork(page, 'offline');

  const add = () => page.getByRole('link', { name: 'Add Window frames' }).click();
  // A RecordPage is tied to the page it was made with, so it is made again after the restart,
  // whereas add looks at the current page on each call.
  let sheet = new RecordPage(page, 'page-surface-detail');
  await add();
  await sheet.input('Surface Name').fill('South front');
  await sheet.field('Painting System').getByRole('button').click();
  const systems = page.locator('modal-painting-system-picker');
  // Each pair is a filter and the choice made in it. Both are stored with the surface, which is
  // why two filter rows are expected later.
  for (const [filter, option] of [
    ['Gloss', 'Matt'],
    ['Kind of paint', 'Waterborne'],
  ]) {
    await systems.locator('app-field').filter({ hasText: filter }).getByRole('button').click();
    await page.locator('app-choice-dialog').getByRole('button', { name: option }).click();
  }
  const system = systems.getByRole('listitem').first().getByRole('button').first();
  // The name is read before the click, as the picker may be gone after it, and is compared with
  // the form after the restart and with the server's row at the end.
  const systemName = (await system.locator('strong').textContent())!;
  await system.click();
  await sheet.card('Pre-Treatments').getByRole('button', { name: 'Select' }).click();
  const treatments = page.locator('modal-pre-treatment-picker');
  for (const treatment of ['Clean and sand V2', 'Strip to the bare ground V10']) {
    await treatments.getByRole('button', { name: treatment, exact: true }).click();
  }
  await treatments.getByRole('button', { name: 'Done' }).click();
  // Opens the texts of a treatment already chosen. The new name is for this surface, and the list
  // must show it in place of the old one.
  await sheet.card('Pre-Treatments').getByRole('button', { name: 'Clean and sand' }).click();
  const texts = page.locator('modal-pre-treatment-texts');
  await texts.getByRole('textbox', { name: 'Name' }).fill('Clean, sand and clean again');
  await texts.getByRole('button', { name: 'Save' }).click();
  // The names are compared as an array, so their number and order count too. The V2 and V10 of the
  // picker do not appear here.
  const chosen = () => sheet.card('Pre-Treatments').getByRole('listitem').locator('strong');
  const expected = ['Clean, sand and clean again', 'Strip to the bare ground'];
  await expect(chosen()).toHaveText(expected);

  // Save has not been clicked on the form yet, so whatever is there after the restart was kept as
  // unfinished work.
  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  sheet = new RecordPage(page, 'page-surface-detail');
  await page.goto('/');
  await openSpecification(page, name);
  await openTab(page, 'Surfaces');
  await add();
  // Adding a surface again first brings up a question; Yes returns to the unfinished one instead
  // of an empty form.
  await page.locator('app-confirm-dialog').getByRole('button', { name: 'Yes' }).click();
  await expect(sheet.input('Surface Name')).toHaveValue('South front');
  await expect(sheet.field('Painting System')).toContainText(systemName);
  await expect(chosen()).toHaveText(expected);
  await sheet.card('Pre-Treatments').getByRole('button', { name: 'Select' }).click();
  // The picker must know the earlier choice as well: a treatment that is chosen is offered for
  // removal.
  await expect(page.getByRole('button', { name: 'Remove Strip to the bare ground' })).toBeVisible();
  await page.getByRole('button', { name: 'Done' }).click();
  await sheet.sheet.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('heading', { name: 'South front' })).toBeVisible();
  // The surface is listed on the page but must not be on the server while the network is off.
  expect(await server.rows('specification_surfaces', { name: 'South front' })).toEqual([]);

  await setNetwork(page, 'online');
  const there = (table: string, values: Record<string, string | number>) => server.rows(table, values);
  await expect
    .poll(() => there('specification_surfaces', { name: 'South front' }), { timeout: 60_000 })
    .toHaveLength(1);
  const [surface] = await there('specification_surfaces', { name: 'South front' });
  expect(surface).toMatchObject({
    painting_system_name: systemName,
    maintenance_years: expect.stringContaining('"A"'),
  });
  // The rows that belong to the surface carry its uuid, which also serves to look for leftovers
  // after the deletion.
  const own = { specification_surface_uuid: surface.uuid };
  await expect.poll(() => there('specification_surface_filters', own)).toHaveLength(2);
  await expect.poll(() => there('specification_surface_pre_treatment', own)).toHaveLength(2);

  await setNetwork(page, 'offline');
  await page.getByRole('button', { name: 'Delete South front' }).click();
  await page.locator('app-confirm-dialog').getByRole('button', { name: 'OK' }).click();
  await expect(page.getByRole('heading', { name: 'South front' })).toBeHidden();
  // Deleting offline is confirmed and shown at once; the server's row goes only after the network
  // is back.
  await expect(page.getByText('The surface was successfully deleted.')).toBeVisible();
  await setNetwork(page, 'online');
  await expect.poll(() => there('specification_surfaces', { name: 'South front' }), { timeout: 60_000 }).toEqual([]);
  // The pre-treatments are read once and must be gone as soon as the surface is, while the filters
  // are given some time to follow.
  expect(await there('specification_surface_pre_treatment', own)).toEqual([]);
  await expect.poll(() => there('specification_surface_filters', own)).toEqual([]);
});
