/*
 * Follows specifications from their texts to the mailed report. The first test generates a report,
 * has it rejected and approved on the server, and mails it; the second chooses texts offline and
 * completes the specification once online. Both begin with addSpecification, which prepares the
 * rows, and work through the tabs of one open specification. The server plays the approver, and
 * its rows show whether work done on the device has arrived.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { RecordPage } from './pages/record-page';
import { SideMenu } from './pages/side-menu';
import { addSpecification, openSpecification, openTab } from './pages/specification';
import { Server } from './server';

const IN_APPROVAL = 590002;
/**
 * It takes the page as an argument because the second test goes on with another one.
 */
const question = (page: Page) => page.locator('app-confirm-dialog');

test('a report is made, approved and mailed', async ({ openDevice, request }, { project }) => {
  const server = new Server(request);
  // Each project uses its own name, so that runs beside each other do not open the same
  // specification.
  const name = `Windmill ${project.name}`;
  const { specification } = await addSpecification(server, name);
  /** Shown as in approval, it may still be on its way there. */
  const decide = async (decision: string, comment?: string) => {
    const state = async () => (await server.row('specifications', specification.uuid))['approval_status_id'];
    await expect.poll(state).toBe(IN_APPROVAL);
    // An approval passes no comment, and an undefined value is left out of the JSON.
    await request.post(`/backends/control/specifications/${specification.id}/${decision}`, { data: { comment } });
  };
  const [page] = (await openDevice('specifier.quorvane')).pages();
  await openSpecification(page, name, true);

  await openTab(page, 'Reports');
  const reports = page.locator('page-reports');
  const ask = reports.getByRole('button', { name: 'Request Approval' });
  await reports.getByRole('radio', { name: 'Advice, short' }).click();
  await expect(ask).toBeDisabled();
  // This click takes the tick away: the request below says show_nen2767: false, and the box is not
  // among the checked ones later.
  await reports.getByRole('checkbox', { name: 'NEN2767' }).click();
  for (const document of ['Warranty conditions', 'References']) {
    await reports.getByRole('checkbox', { name: document }).click();
  }
  await reports.getByRole('button', { name: 'Reorder' }).click();
  await reports.locator('ion-reorder').last().focus();
  // The second key comes before the screen shows the first move.
  await Promise.all([page.keyboard.press('ArrowUp'), page.keyboard.press('ArrowUp')]);
  await reports.getByRole('button', { name: 'Done' }).click();
  // The generator takes as long as the user needs to go on.
  let goOn!: () => void;
  // The function inside runs at once, so goOn is set before anything can call it.
  const isElsewhere = new Promise<void>((resolve) => (goOn = resolve));
  await page.route(/document\/generate/, (route) => isElsewhere.then(() => route.continue()));
  // The wait begins before the click, or the request could pass unnoticed. It is awaited only
  // further down.
  const generation = page.waitForRequest(/document\/generate/);
  await reports.getByRole('button', { name: 'Generate' }).click();
  await page.locator('dialog-report-notice').getByRole('button', { name: 'Close' }).click();
  // The body can be read although the route still holds the request back.
  const { data, attachments } = (await generation).postDataJSON();
  expect(data).toMatchObject({ kis: true, show_nen2767: false, show_warranty: false });
  // They were ticked the other way round, so this order can only come from the move by keyboard.
  expect(attachments.map((document: { name: string }) => document.name)).toEqual(['References', 'Warranty conditions']);
  await openTab(page, 'Sections');
  // The request is let go while another tab is open, so the message must appear away from the
  // reports too.
  goOn();
  await expect(page.getByText('The report was successfully generated.')).toBeVisible();

  await openTab(page, 'Reports');
  await expect(reports.getByText('Version 1')).toBeVisible();
  // Whoever has corrected a text makes the same report again.
  await expect(reports.getByRole('radio', { name: 'Advice, short' })).toBeChecked();
  // A list in toHaveText demands this number and this order, so the form must have kept both.
  await expect(reports.getByRole('checkbox', { checked: true })).toHaveText(['References', 'Warranty conditions']);
  await ask.click();
  await expect(reports.getByText('In Approval')).toBeVisible();
  await openTab(page, 'Building Parts');
  // Seeing a part first matters: on an empty page the missing "Remove" would prove nothing.
  await expect(page.locator('page-building-parts').getByText('Façades')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Remove' })).toHaveCount(0);
  await openTab(page, 'Specification Detail');
  const sheet = new RecordPage(page, 'page-general-data');
  await sheet.edit();
  // In approval the due date can still be changed, but the name has no field to type in.
  await expect(sheet.field('Due Date').getByRole('button')).toBeVisible();
  await expect(sheet.input('Specification Name')).toHaveCount(0);
  await sheet.save();

  await decide('reject', 'The north side is missing.');
  const notice = page.locator('app-custom-toast', { hasText: "with reason 'The north side is missing.'" });
  await notice.getByRole('button').click({ timeout: 30_000 });
  await openTab(page, 'Reports');
  await expect(reports.getByText('The north side is missing.')).toBeVisible();
  await ask.click();
  await expect(reports.getByText('In Approval')).toBeVisible();
  // A new request clears the reason of the last rejection from the page.
  await expect(reports.getByText('The north side is missing.')).toBeHidden();
  // The helper waits again until the server has the specification in approval.
  await decide('approve');
  await expect(page.getByText(`Specification ${specification.id} has been approved.`)).toBeVisible({ timeout: 30_000 });
  await reports.getByRole('button', { name: 'Send the report by e-mail' }).click();
  await question(page).getByRole('button', { name: 'No' }).click();
  const mail = page.locator('modal-report-email');
  // Without exact, "To" would fit any name that contains these letters, in either case.
  const receiver = mail.getByRole('textbox', { name: 'To', exact: true });
  await receiver.fill('owner@windmill.example');
  await receiver.press('Enter');
  await mail.getByRole('textbox', { name: 'Subject' }).fill('The report of your windmill');
  await mail.getByRole('button', { name: 'Send' }).click();
  await expect(page.getByText('The email has been successfully sent.')).toBeVisible();
});

test('texts chosen offline arrive before their completed specification leaves', async ({
  openBrowser,
  openDevice,
  request,
}, { project }) => {
  const server = new Server(request);
  const name = `Boathouse ${project.name}`;
  const { specification } = await addSpecification(server, name, 'Window frames');
  let context = await openDevice('specifier.quorvane');
  let [page] = context.pages();
  await openSpecification(page, name, true);
  await openTab(page, 'Sections');
  const [offered, chosen] = [page.locator('app-offered-sections'), page.locator('app-chosen-sections')];
  // Its building part has arrived.
  await expect(offered.getByRole('button', { name: 'Preparation' })).toBeVisible();
  await setNetwork(page, 'offline');

  // Only the visible search box is used, as other tabs may keep theirs in the page.
  await page.getByRole('searchbox').filter({ visible: true }).fill('ammonia');
  await offered.getByRole('button', { name: 'VB1: Wash with ammonia' }).click();
  // The first text asks for a second one. After "OK" both are chosen, with the asked one behind
  // it.
  await expect(question(page)).toContainText('Sand sound layers');
  await question(page).getByRole('button', { name: 'OK' }).click();
  await expect(chosen.getByRole('listitem')).toHaveText(['VB1: Wash with ammonia', 'VB2: Sand sound layers']);
  await chosen.getByRole('button', { name: 'VB1: Wash with ammonia' }).click();
  const detail = page.locator('modal-section-detail');
  await detail.getByRole('textbox', { name: 'Name', exact: true }).fill('Wash twice');
  // The cursor goes to the end, so that the typed words follow the text that is already there.
  await detail.locator('.jodit-wysiwyg').press('ControlOrMeta+End');
  await page.keyboard.type(' Rinse well.');
  await detail.getByRole('button', { name: 'Save' }).click();
  await expect(chosen.getByRole('listitem').first()).toHaveText('VB1: Wash twice');

  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  await page.goto('/');
  await openSpecification(page, name);
  const there = () => server.rows('specification_section', { specification_id: specification.id });
  // This is asked before the network is back, and shows that the texts exist only on the device so
  // far.
  expect(await there()).toEqual([]);
  await setNetwork(page, 'online');
  const sheet = new RecordPage(page, 'page-general-data');
  await sheet.edit();
  await sheet.field('Status').getByRole('button').click();
  await page.getByRole('button', { name: 'Completed' }).click();
  await sheet.save();
  const menu = new SideMenu(page);
  await menu.open();
  await menu.panel.getByRole('button', { name: 'Full Sync' }).click();
  // Once completed and synchronised, the specification leaves the device, and the page returns to
  // the list.
  await expect(page).toHaveURL('/specifications', { timeout: 60_000 });
  // Read once, without a poll: when the specification has left, its texts must already be on the
  // server.
  const rows = await there();
  expect(rows.map((row) => row['name']).sort()).toEqual(['Sand sound layers', 'Wash twice']);
  // The old alignment and the new words must both be in one description. The s flag lets the
  // pattern run across line breaks.
  expect(rows.some(({ description }) => /text-align: center.*Rinse well\./s.test(String(description)))).toBe(true);
  expect(await server.row('specifications', specification.uuid)).toMatchObject({ is_open: 0 });
});
