/*
 * Turns the list of people into user rows, filling in what follows from a person's region, such as
 * country, time zone, currency and language, and drawing the rest at random.
 */
import { Country } from '../../src/database/entities/system/standard-list-item';
import { phone, plain, type NewRow } from './accounts';
import { PEOPLE } from './people';
import type { Random } from './random';
import type { SeedTime } from './seed-time';

/**
 * Keyed by country id. A region whose country has no entry here would put undefined at the head of
 * the user's roles.
 */
const DEFAULT_ROLES: Record<number, string> = {
  [Country.NETHERLANDS]: 'NL_DEFAULT',
  [Country.BELGIUM]: 'BE_DEFAULT',
  [Country.UNITED_KINGDOM]: 'GB_DEFAULT',
  [Country.HUNGARY]: 'HU_DEFAULT',
  172: 'PL_DEFAULT',
  [Country.INDIA]: 'IN_DEFAULT',
};

/**
 * The username is the person's own if there is one, otherwise all parts of the name joined by
 * dots, and the email address is built on it. The first word of the name becomes firstname and the
 * rest lastname, which is an empty string for a name of one word.
 */
export function users(random: Random, time: SeedTime): NewRow[] {
  return PEOPLE.map(({ id, name, manager, region, city, area, position, permissions, roles = [], ...person }) => {
    const [first, ...last] = name.split(' ');
    const username = person.username ?? [first, ...last].map(plain).join('.');
    return {
      id,
      uuid: random.uuid(),
      ...time.written(random.between(200, 900)),
      username,
      email: `${username}@norvelle.example`,
      firstname: first,
      lastname: last.join(' '),
      fullname: name,
      phoneno1: phone(random, region),
      country_id: region.country,
      timezone: region.timeZone,
      region_id: region.sales[0],
      province: region.province,
      city,
      language_id: languageOf(region),
      position,
      manager_id: manager,
      business_area: area,
      currency_id: region.currency,
      is_active: 1,
      left_norvelle: 0,
      roles: { data: [DEFAULT_ROLES[region.country], ...roles] },
      permissions: { data: permissions },
    };
  });
}

/** Users and contacts have lists of languages of their own, in the same order. */
const languageOf = ({ language }: { language: number }) => language - 250001 + 830001;
