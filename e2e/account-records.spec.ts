/*
 * A task and a case are entered on an account while the device is offline, and must reach the back
 * end once it is online again. The test starts no synchronisation itself; it only restores the
 * network and then polls the server's tables. The account is looked up on the server first, so
 * that the rows can be found by its id afterwards.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { FormModal } from './pages/form-modal';
import { RecordList } from './pages/record-list';
import { RecordPage } from './pages/record-page';
import { SideMenu } from './pages/side-menu';
import { Server } from './server';

const DECO_REPRESENTATIVE = 1005;

async function openAccount(page: Page, name: string): Promise<RecordPage> {
  const list = new RecordList(page);
  await new SideMenu(page).goTo('Account Management');
  await list.search(name);
  await list.open(name);
  return new RecordPage(page, 'page-account-detail');
}

test('a task and a case leave by themselves where no synchronisation has them', async ({
  openDevice,
  request,
  isMobile,
}) => {
  test.skip(!isMobile);
  const server = new Server(request);
  // Any account of this user will do, so the first is taken and found in the app by its name.
  const [{ id: account_id, name }] = await server.rows('accounts', { owner_id: DECO_REPRESENTATIVE });
  const [page] = (await openDevice('deco.quorvane')).pages();
  const account = await openAccount(page, String(name));
  // Only now, with the account open, is the network cut, so both forms are filled in and saved
  // offline.
  await setNetwork(page, 'offline');

  await account.add('Tasks');
  let form = new FormModal(page, 'page-new-task');
  await form.input('Subject').fill('Bring the colour fan');
  await form.choose('Category');
  await form.choose('Priority');
  await form.pickTime('Due date and time');
  await form.save();
  await account.add('Cases');
  form = new FormModal(page, 'page-new-case');
  await form.input('Summary').fill('The mixing machine stands still');
  await form.input('Description').fill('Since Monday');
  await form.save();

  await setNetwork(page, 'online');
  // Gives a function, so that each poll asks the server again. Expecting [true] means exactly one
  // row that has an id; a record sent twice would give [true, true].
  const ofAccount = (table: string, values: object) => async () =>
    (await server.rows(table, { ...values })).map(({ id }) => !!id);
  await expect.poll(ofAccount('tasks', { taskable_id: account_id, subject: 'Bring the colour fan' })).toEqual([true]);
  await expect.poll(ofAccount('cases', { account_id, summary: 'The mixing machine stands still' })).toEqual([true]);
});
