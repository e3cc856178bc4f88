/*
 * Seeds a specification with one surface, a score and two photos, then puts it into approval on
 * the server while the tablet still holds an unsaved comment. After a full sync the test walks
 * through the tabs and expects no button for changes and no write request. The last part covers
 * two things that still go through: the order of the photos and a shorter warranty. Each step
 * builds on the one before, so the comment has to be typed before the status changes and discarded
 * before the other tabs are visited.
 */
import { expect, test } from './fixtures';
import { RecordPage } from './pages/record-page';
import { SideMenu } from './pages/side-menu';
import { addSpecification, openSpecification, openTab } from './pages/specification';
import { Server } from './server';

const ALL_TYPES = ['2300001', '2300002', '2300003', '2300004', '2300005'];
const IN_APPROVAL = 590002;
const SURFACE_PHOTO = 220042;

test('what the office has got can be looked at, but hardly changed', async ({ isMobile, openDevice, request }) => {
  test.skip(isMobile, 'The approval is requested on the phone, while a surface is open on the tablet.');
  const server = new Server(request);
  const name = 'Customs house';
  const { specification } = await addSpecification(server, name, 'Doors');
  await server.change('specifications', specification.uuid, { type_ids: ALL_TYPES });
  const { owner_id } = specification;
  // The score below needs a base_id, reached in two steps: from the joining row to its building
  // part, and from there to the base.
  const [part] = await server.rows('specification_building_part', { specification_id: specification.id });
  const [{ base_id }] = await server.rows('building_parts', { id: Number(part['building_part_id']) });
  await server.add('specification_nen2767_scores', { owner_id, specification_id: specification.id, base_id });
  const surface = await server.add('specification_surfaces', {
    ...{ owner_id, specification_building_part_uuid: part.uuid, name: 'Gate', warranty: 2 },
    ...{ painting_system_id: 1, painting_system_name: 'Gloss', maintenance_years: '{"2030":"A"}' },
  });
  // Promise.all keeps the order of the captions, so second is Lock, with weight 2.
  const [, second] = await Promise.all(
    ['Hinge', 'Lock'].map((caption, place) =>
      server.add('attachments', {
        ...{ owner_id, related_model_uuid: surface.uuid, type_id: SURFACE_PHOTO },
        meta: [{ caption }, { weight: place + 1 }],
      }),
    ),
  );
  const [page] = (await openDevice('specifier.quorvane')).pages();
  await openSpecification(page, name, true);
  await openTab(page, 'Surfaces');
  await page.locator('page-surfaces').getByRole('link', { name: 'Edit' }).click();
  const sheet = new RecordPage(page, 'page-surface-detail');
  await sheet.input('Comments').fill('Sticks.');

  await server.nextSecond();
  await server.change('specifications', specification.uuid, { approval_status_id: IN_APPROVAL });
  const menu = new SideMenu(page);
  await menu.open();
  await menu.panel.getByRole('button', { name: 'Full Sync' }).click();
  await expect(sheet.sheet.getByRole('status')).toHaveText(/^The office has this specification now/, {
    timeout: 60_000,
  });
  await expect(sheet.field('Comments')).toContainText('Sticks.');
  await expect(sheet.sheet.getByRole('button', { name: 'Save' })).toHaveCount(0);
  await expect(page.getByAltText('sync-ok')).toBeVisible({ timeout: 60_000 });

  // Listening starts after the sync has ended, so its own requests are not counted.
  const writes: string[] = [];
  page.on('request', (sent) => {
    if (sent.method() !== 'GET' && sent.url().includes('specification')) writes.push(`${sent.method()} ${sent.url()}`);
  });
  // Looked up anew at each check. A count of 0 also holds on a screen that has not drawn yet, so
  // each check stands behind one that waits for something on that tab.
  const change = page.locator('ion-button').filter({ visible: true, hasText: /Add|Edit|Save/ });
  await openTab(page, 'Surfaces');
  await page.getByRole('button', { name: 'Discard' }).click();
  await expect(page.getByRole('heading', { name: 'Gate' })).toBeVisible();
  await expect(change).toHaveCount(0);
  await openTab(page, 'Maintenance Scheme');
  await expect(page.getByRole('button', { name: '2030' })).toBeDisabled();
  await expect(change).toHaveCount(0);
  await openTab(page, 'NEN2767');
  await page.getByRole('link', { name: 'Wood' }).click();
  await expect(page.locator('app-score-card').first()).toBeVisible();
  await expect(change).toHaveCount(0);

  await openTab(page, 'Surfaces');
  await page.getByRole('link', { name: 'Photos (2)' }).click();
  const photos = page.locator('page-surface-photos app-card');
  await expect(photos).toHaveText([/Hinge/, /Lock/]);
  await expect(change).toHaveCount(0);
  // Checked before the photo is moved and the warranty chosen, since those do write.
  expect(writes).toEqual([]);

  await page.getByRole('button', { name: 'Show earlier Lock' }).click();
  await expect(photos).toHaveText([/Lock/, /Hinge/]);
  // Lock moves from weight 2 to 1 and keeps its caption.
  await expect
    .poll(async () => (await server.row('attachments', second.uuid))['meta'], { timeout: 60_000 })
    .toEqual([{ caption: 'Lock' }, { weight: 1 }]);
  await openTab(page, 'Warranty');
  await page.getByRole('button', { name: 'Gate' }).click();
  await page.locator('app-choice-dialog').getByRole('button', { name: '1 year', exact: true }).click();
  // The warranty goes from 2 to 1, while comments is still null: the discarded text did not reach
  // the server.
  await expect
    .poll(() => server.row('specification_surfaces', surface.uuid), { timeout: 60_000 })
    .toMatchObject({ warranty: 1, comments: null });
});
