/*
 * Exercises the database service through a real injector whose file store is kept in memory,
 * covering opening, closing, switching users and three kinds of failure. Every start builds a new
 * injector over the same store, which stands for restarting the app while the files on the device
 * remain. Two table tests at the end check that a user name survives the way into a file name and
 * back.
 */
import { describe, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { memoryFilesProvider, MemoryUserFiles } from '../../testing/memory-user-files';
import { platformProviders } from '../../testing/platform';
import { EventsService } from '../core/events.service';
import { databaseFile, userOfFile } from './database-file';
import { DatabaseError } from './database-error';
import { DatabaseService } from './database.service';
import { Account } from './entities/accounts/account';

/**
 * Fills the columns that the accounts table declares `notNull`, with '' where nothing is known;
 * the nullable ones are left out.
 */
const account = {
  name: 'Paint Point',
  industry_id: 1,
  status_id: 1,
  approval_status_id: 1,
  sap_id: '',
  axaptaid: '',
  general_email: '',
  general_phone: '',
  fax: '',
  website: '',
  searchterm: '',
  vat_number: '',
};

describe('DatabaseService', () => {
  // Shared by the tests below, so rows saved for one user stay: a test that needs an empty
  // database takes a user name of its own.
  const files = new MemoryUserFiles();
  const start = () => createInjector([...platformProviders(), memoryFilesProvider(files)]);

  it('opens, closes and opens again, and a returning user finds his rows', async () => {
    const app = start();
    const database = app.get(DatabaseService);
    const opened = vi.fn();
    app.get(EventsService).subscribe('database:opened', opened);
    await expect(database.getRepository(Account).find({})).rejects.toMatchObject({ code: 'closed' });

    await database.openDatabase('ann');
    await database.getRepository(Account).save([account]);
    await database.closeDatabaseP();
    expect(database.isConnected()).toBe(false);
    await database.openDatabase('ann');
    // Two openings but one event: the service remembers for which users it has published it.
    expect(opened).toHaveBeenCalledTimes(1);

    const next = start().get(DatabaseService);
    await next.openDatabase('ann');
    expect(await next.getRepository(Account).count(null)).toBe(1);
    // Opening another user's database first closes the one of ann.
    await next.openDatabase('bob');
    expect(await next.getRepository(Account).count(null)).toBe(0);
  });

  it('stays as it was when a file cannot be opened', async () => {
    const database = start().get(DatabaseService);
    vi.spyOn(files, 'open').mockRejectedValueOnce(new DatabaseError('in-use', 'Another window has it'));
    await expect(database.openDatabase('ann')).rejects.toMatchObject({ code: 'in-use' });
    expect(database.state.isOpen).toBe(false);
    // The user name is stored only after a successful opening, so there is no file to name here.
    expect(await database.deleteDbFile()).toBe(false);
  });

  it('does not open a file whose jobs are damaged', async () => {
    const database = start().get(DatabaseService);
    await database.openDatabase('dora');
    const [[page, size]] = await database.rows({
      sql: "SELECT rootpage, page_size FROM sqlite_schema, pragma_page_size WHERE name = 'queued_jobs'",
    });
    // Zeroes the root page of the jobs table. The close that follows is needed, since opening the
    // database that is already open returns at once and checks nothing.
    await database.run([{ sql: 'UPDATE sqlite_dbpage SET data = zeroblob(?) WHERE pgno = ?', values: [size, page] }]);
    await database.closeDatabaseP();
    await expect(database.openDatabase('dora')).rejects.toMatchObject({ code: 'damaged' });
    expect(database.isConnected()).toBe(false);
  });

  it('says that the device is full and writes nothing of the change', async () => {
    const database = start().get(DatabaseService);
    await database.openDatabase('carl');
    const accounts = database.getRepository(Account);
    await accounts.save([account]);
    const [[pages]] = await database.rows({ sql: 'SELECT page_count FROM pragma_page_count' });
    // With the limit at the present size the file cannot grow, so 2000 more rows do not fit.
    await database.run([{ sql: `PRAGMA max_page_count = ${pages}` }]);
    const many = Array.from({ length: 2000 }, () => account);
    await expect(accounts.save(many)).rejects.toMatchObject({ code: 'full' });
    expect(await accounts.count(null)).toBe(1);
  });
});

// Letters outside the plain set become their UTF-8 bytes: ë gives %C3%AB. Dots stay, so a name
// ending in ".." runs into the suffix as "...sqlite".
it.each([
  ['ann.smith@paint-co', 'brisacrm.ann.smith@paint-co.sqlite'],
  ['a#b?c/..', 'brisacrm.a%23b%3Fc%2F...sqlite'],
  ['Zoë ~', 'brisacrm.Zo%C3%AB%20%7E.sqlite'],
])('the file of %s is %s', (username, file) => {
  expect(databaseFile(username)).toBe(file);
  expect(userOfFile(file)).toBe(username);
});

it('refuses an empty user name', () => expect(() => databaseFile(' ')).toThrow('the user name is empty'));
