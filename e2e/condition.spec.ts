/*
 * A specification is prepared on the server and then worked through on a tablet, tab by tab:
 * scores of defects, the maintenance years, the warranty and a comment. After each step the server
 * is polled until the change has arrived. The last three steps all change the same surface, so the
 * end of the test also shows that none of them undoes an earlier one.
 */
import { expect, test } from './fixtures';
import { RecordPage } from './pages/record-page';
import { addSpecification, openSpecification, openTab } from './pages/specification';
import { Server } from './server';

const ALL_TYPES = ['2300001', '2300002', '2300003', '2300004', '2300005'];

test('a building is scored, and its upkeep planned by hand', async ({ isMobile, openDevice, request }) => {
  test.skip(isMobile, 'One stands in front of the building with a tablet.');
  const server = new Server(request);
  const name = 'Observatory';
  const { specification } = await addSpecification(server, name, 'Doors');
  const years = { maintenance_start_year: 2030, maintenance_number_of_years: 10 };
  // All types are set, and the years begin at 2030, which the plan below starts from.
  await server.change('specifications', specification.uuid, { type_ids: ALL_TYPES, ...years });
  const [part] = await server.rows('specification_building_part', { specification_id: specification.id });
  // The cast only tells the compiler that these two columns hold numbers; nothing is converted.
  const { building_part_id, owner_id } = part as Record<string, unknown> as Record<string, number>;
  const [{ base_id }] = await server.rows('building_parts', { id: building_part_id });
  // The score belongs to the base of the building part, so that base is looked up first.
  const score = await server.add('specification_nen2767_scores', {
    ...{ owner_id, specification_id: specification.id, base_id },
  });
  const [{ painting_system_id }] = await server.rows('building_part_painting_system', { building_part_id });
  const [system] = await server.rows('painting_systems', { id: Number(painting_system_id) });
  // The surface starts with the warranty of its painting system, so that the choice made later
  // departs from it. Its years are a JSON object in a string, keyed by year.
  const surface = await server.add('specification_surfaces', {
    ...{ owner_id, specification_building_part_uuid: part.uuid, name: 'Front door', warranty: system['warranty'] },
    ...{ painting_system_id, painting_system_name: system['name'] },
    maintenance_years: '{"2030":"A","2035":"C","2040":"H"}',
  });
  const [page] = (await openDevice('specifier.quorvane')).pages();
  const dialog = page.locator('app-choice-dialog');
  // The name must match exactly, as otherwise it would also find each button that merely contains
  // it.
  const choose = (choice: string) => dialog.getByRole('button', { name: choice, exact: true }).click();
  await openSpecification(page, name, true);

  await openTab(page, 'NEN2767');
  await page.getByRole('link', { name: 'Wood' }).click();
  const sheet = page.locator('page-nen-score');
  // One defect is scored under each severity, and the segment has to be switched first to bring up
  // its cards.
  for (const [severity, defect, intensity, extent] of [
    ['Minor', 'Loss of gloss', 'Begin', 'General'],
    ['Major', 'Flaking', 'End', 'General'],
    ['Serious', 'Loose joints', 'Advanced', 'Regular'],
  ]) {
    await sheet.locator('ion-segment-button').filter({ hasText: severity }).click();
    const card = sheet.locator('app-score-card').filter({ hasText: defect });
    await card.getByRole('button', { name: intensity }).click();
    await choose(extent);
  }
  // The totals in brackets are the same 2, 6 and 2 that the server must hold after the save.
  await expect(sheet.locator('ion-segment-button')).toHaveText([/Minor\s+\(2\)/, /Major\s+\(6\)/, /Serious\s+\(2\)/]);
  await sheet.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('button', { name: 'Conclusion' }).click();
  const conclusion = page.locator('modal-conclusion');
  await conclusion.getByRole('textbox', { name: 'Conclusion' }).fill('Paint before the winter.');
  await conclusion.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('button', { name: 'Conclusion' })).toContainText('Paint before the winter.');
  // Returns the poll itself, so that the caller adds what is expected. The row is read again for
  // up to a minute, since changes reach the server only some time after the save.
  const thereIs = (table: string, uuid: string) => expect.poll(() => server.row(table, uuid), { timeout: 60_000 });
  const result = { minor: 2, major: 6, serious: 2, conclusion: 'Paint before the winter.' };
  await thereIs('specification_nen2767_scores', score.uuid).toMatchObject(result);
  const own = { specification_nen2767_score_uuid: score.uuid };
  // Three defects were scored but six cards are expected, so the server holds more than the ones
  // that were touched.
  await expect.poll(() => server.rows('specification_nen_score_cards', own), { timeout: 60_000 }).toHaveLength(6);

  await openTab(page, 'Maintenance Scheme');
  const plan = new RecordPage(page, 'page-maintenance-scheme');
  await plan.edit();
  // Sets 2032 by hand before the start year changes, so that the shift has to take this entry
  // along.
  await plan.sheet.getByRole('button', { name: '2032' }).click();
  await choose('I/M');
  await plan.field('Start year').getByRole('button').click();
  await choose('2031');
  // Moving the start from 2030 to 2031 shifts each entry by a year, so what was set for 2032 now
  // stands at 2033.
  await expect(plan.sheet.getByRole('button', { name: '2033' })).toHaveText(/I\/M/);
  await plan.save();
  // Each key is one higher than before: 2030 became 2031, 2032 became 2033, 2035 became 2036 and
  // 2040 became 2041.
  const maintenance_years = '{"2031":"A","2033":"I/M","2036":"C","2041":"H"}';
  await thereIs('specification_surfaces', surface.uuid).toMatchObject({ maintenance_years });
  await thereIs('specifications', specification.uuid).toMatchObject({ maintenance_start_year: 2031 });

  await openTab(page, 'Warranty');
  await page.getByRole('button', { name: 'Front door' }).click();
  await choose('10 years');
  // The notice warns but does not block: the 10 years are stored all the same.
  await expect(page.getByText('This is longer than the warranty of the painting system.')).toBeVisible();
  await thereIs('specification_surfaces', surface.uuid).toMatchObject({ warranty: 10 });

  await openTab(page, 'Surfaces');
  await page.locator('page-surfaces').getByRole('link', { name: 'Edit' }).click();
  const detail = new RecordPage(page, 'page-surface-detail');
  await detail.input('Comments').fill('Sticks in wet weather.');
  await detail.sheet.getByRole('button', { name: 'Save' }).click();
  // Saving a comment from the detail page must leave the years and the warranty set on the other
  // tabs as they are.
  const all = { comments: 'Sticks in wet weather.', maintenance_years, warranty: 10 };
  await thereIs('specification_surfaces', surface.uuid).toMatchObject(all);
});
