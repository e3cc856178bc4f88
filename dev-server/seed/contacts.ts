/*
 * Makes up the people of one account and returns them as plain rows; nothing is stored here. Ids
 * run on from the number that the caller passes, so the caller keeps them unique. Values are drawn
 * in the order of the properties, so moving one changes what later draws give.
 */
import { AccountType3 } from '../../src/database/entities/accounts/account';
import { ContactStatus, ContactUsage } from '../../src/database/entities/contacts/contact';
import { phone, plain, type NewRow, type Site } from './accounts';
import type { Random, Weights } from './random';
import type { SeedTime } from './seed-time';

/**
 * The place in this list also gives the role: 'Store manager' at place 2 gets role_id 270003.
 * Reordering changes the roles too.
 */
const JOBS = ['Owner', 'Purchaser', 'Store manager', 'Planner', 'Specification advisor', 'Bookkeeper', 'Painter'];

const COUNTS: Weights = [
  [0, 10],
  [1, 40],
  [2, 40],
  [3, 10],
];

/** None to three people of an account, at least one of a store; the first is its main contact. */
export function contacts(random: Random, time: SeedTime, { account, region }: Site, firstId: number): NewRow[] {
  const isStore = account['ocf_account_type_3_id'] === AccountType3.SSO;
  // The number is drawn for a store as well, and only a zero is raised to one.
  const count = Math.max(random.weighted(COUNTS), isStore ? 1 : 0);
  // Needs an address with an @, as the part after it ends the email of each person.
  const domain = String(account['general_email']).split('@')[1];
  return Array.from({ length: count }, (_, place) => {
    const [first, last] = [random.pick(region.firstNames), random.pick(region.lastNames)];
    const job = random.between(0, JOBS.length - 1);
    return {
      id: firstId + place,
      uuid: random.uuid(),
      ...time.written(random.between(1, 1200)),
      owner_id: account['owner_id'],
      account_id: account.id,
      first_name: first,
      last_name: last,
      full_name: region.familyNameFirst ? `${last} ${first}` : `${first} ${last}`,
      account_main_contact: place === 0 ? 1 : 0,
      email_opt_in: random.chance(0.6) ? 1 : 0,
      smu_id: 280001,
      phone: phone(random, region),
      mobile: random.chance(0.7) ? phone(random, region) : '',
      email: `${plain(first)}@${domain}`,
      language_id: region.language,
      job_title: JOBS[job],
      role_id: 270001 + job,
      management_level_id: random.between(260001, 260004),
      status_id: random.chance(0.95) ? ContactStatus.ACTIVE : ContactStatus.INACTIVE,
      type_id: random.chance(0.2) ? ContactUsage.TYPE_EMAIL : null,
    };
  });
}
