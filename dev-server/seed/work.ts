/*
 * Builds rows for tasks and for building projects out of random draws and short lists of words.
 * Both functions only return the rows and leave it to the caller to store them. Ids count up from
 * firstId, so calls whose rows go into the same table need ranges that don't overlap. Tasks take
 * their owner from the record they belong to, while projects are shared out among the people of a
 * region.
 */
import { TaskStatus } from '../../src/database/entities/tasks/task';
import { UserBusinessArea } from '../../src/database/entities/users/user';
import { modelType } from '../../src/services/system/model-type';
import type { NewRow } from './accounts';
import { PEOPLE } from './people';
import type { Random } from './random';
import { NETHERLANDS, type Region } from './regions';
import type { SeedTime } from './seed-time';

const SUBJECTS = [
  'Call about the spring promotion',
  'Send the colour samples',
  'Check the open complaint',
  'Prepare the price agreement',
  'Plan a product training',
  'Ask for the order forecast',
];
const BUILDINGS = ['School', 'Apartments', 'Town hall', 'Care home', 'Station', 'Sports hall', 'Warehouse', 'Museum'];
const WORKS = ['renovation', 'new construction', 'façade', 'maintenance'];

/** A task for each of some accounts or visits, due in the weeks around today. */
export const tasks = (
  random: Random,
  time: SeedTime,
  records: readonly NewRow[],
  model: 'Account' | 'Visit' = 'Account',
  firstId = 1,
): NewRow[] =>
  records.map((record, place) => {
    // Counted backwards from today: 10 means due ten days ago, -21 due in three weeks. The task
    // starts two days before it is due.
    const due = random.between(-21, 14);
    // Only a task whose due day has passed can be done, and about 70 percent of those are. The
    // rest keep the planned status and so are overdue.
    const isDone = due > 0 && random.chance(0.7);
    // A task of a visit takes the account from that visit, a task of an account points to the
    // account itself. Subjects repeat after six tasks, so the seventh gets the first one again.
    return {
      id: firstId + place,
      uuid: random.uuid(),
      ...time.written(Math.abs(due) + 5),
      owner_id: record['owner_id'],
      created_by_id: record['owner_id'],
      taskable_type: modelType(model),
      taskable_id: record.id,
      account_id: model === 'Account' ? record.id : record['account_id'],
      project_id: 0,
      subject: SUBJECTS[place % SUBJECTS.length],
      start_datetime: time.ago(due + 2),
      due_datetime: time.ago(due),
      completion_datetime: isDone ? time.ago(due) : null,
      completion_percentage: isDone ? 100 : 0,
      status_id: isDone ? TaskStatus.COMPLETED : TaskStatus.PLANNED,
      category_id: random.between(380001, 380006),
      priority_id: random.between(390001, 390003),
      activity_type_id: random.between(400001, 400004),
      activity_reason_id: random.between(420001, 420005),
      duration_id: random.between(430001, 430004),
    };
  });

/**
 * Projects of one region, with the Dutch one as the default. A count of 0 gives an empty list.
 */
export const projects = (
  random: Random,
  time: SeedTime,
  count: number,
  region: Region = NETHERLANDS,
  firstId = 1,
): NewRow[] => {
  // Regions are compared as objects, so the caller must pass the very object that PEOPLE refers
  // to; a copy with equal values matches nobody. Without a matching person the first project fails
  // on its owner's id.
  const owners = PEOPLE.filter((person) => person.region === region && person.area === UserBusinessArea.COATINGS);
  return Array.from({ length: count }, (_, place) => {
    // City, postcode, latitude and longitude come from one entry, so they belong together.
    const [city, postal, lat, lon] = random.pick(region.cities);
    // One draw sets all three painting dates: for 100 the calls below get 100, 40 and -2800, which
    // keeps their distances the same in every project.
    const start = random.between(-200, 200);
    // Owners take turns by position. The external id is the row's id padded to five digits, so id
    // 42 becomes P00042.
    return {
      id: firstId + place,
      uuid: random.uuid(),
      ...time.written(random.between(10, 700)),
      owner_id: owners[place % owners.length].id,
      name: `${random.pick(BUILDINGS)} ${city}, ${random.pick(WORKS)}`,
      street: random.pick(region.streets),
      postalcode: `${postal}${random.digits(2)} AB`,
      city,
      province: region.province,
      country_id: region.country,
      lat: String(lat),
      lon: String(lon),
      status_id: random.between(510001, 510005),
      type_id: random.between(520001, 520004),
      primary_nrv_brand_id: random.between(140001, 140006),
      region_of_sales_id: region.sales[0],
      external_id: `P${String(firstId + place).padStart(5, '0')}`,
      total_paint_value: random.between(5, 400) * 1000,
      total_paint_value_currency: 'EUR',
      gross_development_value: random.between(1, 90) * 1_000_000,
      gross_development_value_currency_id: region.currency,
      paint_lifecycle_id: random.between(550001, 550003),
      industry_sector_id: random.between(540001, 540007),
      funding_id: random.between(530001, 530003),
      painting_start_date: time.day(start),
      painting_end_date: time.day(start - 60),
      suggested_repaint_date: time.day(start - 2900),
      paint_development_percentage_calculated: random.between(1, 12),
    };
  });
};
