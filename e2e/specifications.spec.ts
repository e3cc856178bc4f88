/*
 * Runs two end-to-end tests against the app in a browser and the back end behind it: the first
 * only where isMobile is set, the second only where it is not. Both put a specification on the
 * server first, open it in the app, and then compare two views of the same record, what the page
 * shows and what the server's rows hold. The first works offline and across a restart before the
 * rows are allowed to change. The second lets the server's row change while a form is open, and
 * checks that neither side's values get lost.
 */
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { RecordPage } from './pages/record-page';
import { SideMenu } from './pages/side-menu';
import { addSpecification, openSpecification, openTab, PHOTO } from './pages/specification';
import { Server } from './server';

test('the parts of a building are chosen offline', async ({ isMobile, openBrowser, openDevice, request }) => {
  test.skip(!isMobile, 'One walks through a building with the phone.');
  const server = new Server(request);
  const name = 'Water tower';
  const { specification, photo } = await addSpecification(server, name);
  // Both context and page are replaced after the restart further down. The helpers picture, card
  // and selected read page each time they are called, so they follow to the new browser without
  // being defined again.
  let context = await openDevice('specifier.quorvane');
  let [page] = context.pages();
  await openSpecification(page, name, true);
  const picture = () => page.getByRole('img', { name: 'Photo of the building' }).filter({ visible: true });
  await expect(picture()).toBeVisible();
  // Read only once the photo is visible. The value is kept to tell the new photo from this one
  // after the choice.
  const fetched = await picture().getAttribute('src');

  await setNetwork(page, 'offline');
  // The wait starts before the clicks and is awaited after them: a chooser that opened before
  // anyone listened would be missed, and awaiting it here would block the clicks that open it.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Photo of the building: Tap to edit' }).click();
  await page.getByRole('button', { name: 'Select from library' }).click();
  // A screenshot of the page is a valid PNG that differs from the photo on show, so no image file
  // has to be kept for it.
  await (await chooser).setFiles({ name: 'tower.png', mimeType: 'image/png', buffer: await page.screenshot() });
  await expect(picture()).not.toHaveAttribute('src', fetched!);

  await openTab(page, 'Building Parts');
  const card = (title: string) => page.locator('page-building-parts app-card').filter({ hasText: title });
  const selected = () => card('Selected Building Parts').getByRole('listitem');
  // Both are of wood, so that one score is enough.
  for (const part of ['Window frames', 'Doors']) {
    await card('Available Building Parts').getByRole('button', { name: part }).click();
  }
  // Three are Façades, which the specification came with, and the two just added. Removing Façades
  // then leaves the two in the order they were chosen.
  await expect(selected()).toHaveCount(3);
  await card('Selected Building Parts').getByRole('button', { name: 'Remove Façades' }).click();
  await page.locator('app-confirm-dialog').getByRole('button', { name: 'OK' }).click();
  await expect(selected()).toHaveText(['Window frames', 'Doors']);

  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  await page.goto('/');
  await openSpecification(page, name);
  await expect(picture()).toBeVisible();
  await openTab(page, 'Building Parts');
  await expect(selected()).toHaveText(['Window frames', 'Doors']);
  // Read once, without polling: the server must still have the single part it started with, so the
  // two names on the page can only come from what the device kept.
  expect(await server.rows('specification_building_part', { specification_id: specification.id })).toHaveLength(1);

  await setNetwork(page, 'online');
  const there = async (table: string, values: Record<string, string | number>) => (await server.rows(table, values)).length; // prettier-ignore
  await expect
    .poll(() => there('specification_building_part', { specification_id: specification.id }), { timeout: 60_000 })
    .toBe(2);
  await expect.poll(() => there('specification_nen2767_scores', { specification_id: specification.id })).toBe(1);
  // Each attachment becomes true if it is the old photo. [true] means nothing was sent yet, [true,
  // false] that the old one is still beside the new, and [] that there is none; only [false], a
  // single photo that is not the old one, ends the poll.
  await expect
    .poll(async () => {
      const photos = await server.rows('attachments', { related_model_uuid: specification.uuid, type_id: PHOTO });
      return photos.map(({ uuid }) => uuid === photo.uuid);
    })
    .toEqual([false]);
  await expect(page.getByAltText('sync-ok')).toBeVisible();
});

test('two people change a specification, and nothing is lost', async ({ isMobile, openDevice, request }) => {
  test.skip(isMobile, 'One writes at a desk, with the tablet.');
  const server = new Server(request);
  const name = 'Lighthouse';
  const { specification } = await addSpecification(server, name);
  const there = () => server.row('specifications', specification.uuid);
  // Takes the first active section, whichever it is; without one the destructuring throws.
  const [{ id: section_id, section_group_id }] = await server.rows('sections', { active: 1 });
  const section = { specification_id: specification.id, section_id, section_group_id, name: 'Wash' };
  const { uuid: text } = await server.add('specification_section', section);
  const [page] = (await openDevice('specifier.quorvane')).pages();
  await openSpecification(page, name, true);
  const sheet = new RecordPage(page, 'page-general-data');

  await sheet.edit();
  await sheet.input('Specification Name').fill(`${name}, north side`);
  await sheet.save();
  await sheet.edit();
  await sheet.field('Due Date').getByRole('button').click();
  await page.getByRole('button', { name: 'Clear', exact: true }).click();
  await sheet.save();
  // A cleared date has to arrive as null. The poll also makes sure that both saves have reached
  // the server before its row is changed from the other side.
  await expect.poll(there).toMatchObject({ name: `${name}, north side`, date_due: null });

  await sheet.edit();
  const value = sheet.sheet.getByRole('textbox', { name: 'Total Paint Value' });
  await value.fill('7500');
  await server.nextSecond();
  // The form is already open with 7500 typed in, so this leaves the page with outdated data: one
  // field the user has not touched and one that both sides changed.
  await server.change('specifications', specification.uuid, {
    ...{ visit_notes: 'Ask for the key.', total_paint_value: 6000 },
  });
  // Clicked directly for the saves that are expected to be held back; sheet.save() is used for
  // those that go through.
  const saveButton = sheet.sheet.getByRole('button', { name: 'Save' });
  await saveButton.click();
  await expect(page.getByText('A data inconsistency was noticed')).toBeVisible();
  // The untouched field takes the server's text, while the one in conflict keeps 7500 and names
  // the 6000 beside it. The server still has 6000 at this point; the second save writes 7500 and
  // leaves the notes as the other person wrote them.
  await expect(sheet.input('Visit Report Notes')).toHaveValue('Ask for the key.');
  await expect(value).toHaveValue('7500');
  await expect(sheet.field('Total Paint Value')).toContainText('Currently saved: 6000');
  expect(await there()).toMatchObject({ total_paint_value: 6000 });
  await sheet.save();
  await expect.poll(there).toMatchObject({ total_paint_value: 7500, visit_notes: 'Ask for the key.' });

  await openTab(page, 'Sections');
  await page.locator('app-chosen-sections').getByRole('button', { name: 'Wash' }).first().click();
  const detail = page.locator('modal-section-detail');
  const title = detail.getByRole('textbox', { name: 'Name', exact: true });
  // Here the row changes while the dialog is open but before anything is typed. The notice is on
  // view before Save is clicked, so one click is enough to keep the user's name.
  await server.nextSecond();
  await server.change('specification_section', text, { name: 'Wash by machine' });
  await title.fill('Wash by hand');
  await expect(detail).toContainText('Currently saved: Wash by machine');
  await detail.getByRole('button', { name: 'Save' }).click();
  await expect(detail).toBeHidden();
  await expect.poll(() => server.row('specification_section', text)).toMatchObject({ name: 'Wash by hand' });
  await openTab(page, 'Specification Detail');

  await setNetwork(page, 'offline');
  await sheet.edit();
  await value.fill('8000');
  await saveButton.click();
  await expect(page.getByText('you need internet connection to save')).toBeVisible();
  // Going to another tab and back must keep the refused 8000 without a question, whereas leaving
  // for the settings asks first, and "Keep editing" has to return to the same value.
  await openTab(page, 'Building Parts');
  await expect(page.getByText('Façades')).toBeVisible();
  await openTab(page, 'Specification Detail');
  await expect(value).toHaveValue('8000');
  await new SideMenu(page).goTo('Settings');
  await page.getByRole('button', { name: 'Keep editing' }).click();
  await expect(value).toHaveValue('8000');
});
