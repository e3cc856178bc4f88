import { Country } from '../../src/database/entities/system/standard-list-item';
import { UserBusinessArea } from '../../src/database/entities/users/user';
import type { RowValues } from '../table';
import { plain } from './accounts';
import type { SeedTime } from './seed-time';
import type { Random } from './random';

interface Person {
  id: number;
  name: string;
  username?: string;
  manager: number;
  country: number;
  area: UserBusinessArea;
  position: string;
  city: string;
}

const { COATINGS, DECO } = UserBusinessArea;
const { NETHERLANDS, BELGIUM, HUNGARY, UNITED_KINGDOM } = Country;
const POLAND = 172;

export const REP_QUORVANE = 1004;
export const DECO_QUORVANE = 1005;
export const REP_SFA = 1013;
export const MANAGER_SFA = 1012;
export const COLLEAGUE_SFA = 1014;

/** Two teams with their directors; the director reports to himself. */
const PEOPLE: Person[] = [
  {
    id: 1001,
    name: 'Margriet Hofstra',
    manager: 1001,
    country: NETHERLANDS,
    area: COATINGS,
    position: 'Sales Director',
    city: 'Amsterdam',
  },
  {
    id: 1002,
    name: 'Pieter van Houten',
    username: 'manager.quorvane',
    manager: 1001,
    country: NETHERLANDS,
    area: COATINGS,
    position: 'Sales Manager',
    city: 'Utrecht',
  },
  {
    id: 1003,
    name: 'Ellen Claes',
    manager: 1001,
    country: BELGIUM,
    area: COATINGS,
    position: 'Sales Manager',
    city: 'Gent',
  },
  {
    id: REP_QUORVANE,
    name: 'Eva Vermeer',
    username: 'rep.quorvane',
    manager: 1002,
    country: NETHERLANDS,
    area: COATINGS,
    position: 'Account Manager',
    city: 'Utrecht',
  },
  {
    id: DECO_QUORVANE,
    name: 'Daan Kuipers',
    username: 'deco.quorvane',
    manager: 1002,
    country: NETHERLANDS,
    area: DECO,
    position: 'Account Manager Deco',
    city: 'Breda',
  },
  {
    id: 1006,
    name: 'Joris Smeets',
    manager: 1002,
    country: NETHERLANDS,
    area: COATINGS,
    position: 'Account Manager',
    city: 'Eindhoven',
  },
  {
    id: 1007,
    name: 'Fatima Bakkali',
    manager: 1002,
    country: NETHERLANDS,
    area: COATINGS,
    position: 'Technical Advisor',
    city: 'Rotterdam',
  },
  {
    id: 1008,
    name: 'Wout Peeters',
    manager: 1003,
    country: BELGIUM,
    area: COATINGS,
    position: 'Account Manager',
    city: 'Antwerpen',
  },
  {
    id: 1009,
    name: 'Grace Whitfield',
    manager: 1001,
    country: UNITED_KINGDOM,
    area: COATINGS,
    position: 'Account Manager',
    city: 'Leeds',
  },
  {
    id: 1010,
    name: 'Oliver Marsh',
    manager: 1009,
    country: UNITED_KINGDOM,
    area: DECO,
    position: 'Merchandiser',
    city: 'York',
  },
  {
    id: 1011,
    name: 'Gábor Szűcs',
    manager: 1011,
    country: HUNGARY,
    area: DECO,
    position: 'Regional Director',
    city: 'Budapest',
  },
  {
    id: MANAGER_SFA,
    name: 'Katalin Barta',
    username: 'manager.sfa',
    manager: 1011,
    country: HUNGARY,
    area: DECO,
    position: 'Area Manager',
    city: 'Budapest',
  },
  {
    id: REP_SFA,
    name: 'Bence Fülöp',
    username: 'rep.sfa',
    manager: MANAGER_SFA,
    country: HUNGARY,
    area: DECO,
    position: 'Field Representative',
    city: 'Győr',
  },
  {
    id: COLLEAGUE_SFA,
    name: 'Réka Antal',
    manager: MANAGER_SFA,
    country: HUNGARY,
    area: DECO,
    position: 'Field Representative',
    city: 'Szeged',
  },
  {
    id: 1015,
    name: 'Łukasz Zieliński',
    manager: 1011,
    country: POLAND,
    area: DECO,
    position: 'Area Manager',
    city: 'Kraków',
  },
  {
    id: 1016,
    name: 'Agnieszka Wróbel',
    manager: 1015,
    country: POLAND,
    area: DECO,
    position: 'Field Representative',
    city: 'Gdańsk',
  },
];

const ROLES: Record<number, string> = {
  [NETHERLANDS]: 'NL_DEFAULT',
  [BELGIUM]: 'BE_DEFAULT',
  [UNITED_KINGDOM]: 'GB_DEFAULT',
  [HUNGARY]: 'HU_DEFAULT',
  [POLAND]: 'PL_DEFAULT',
};

export function users(random: Random, time: SeedTime): (RowValues & { uuid: string })[] {
  return PEOPLE.map(({ id, name, username = name
      .split(' ')
      .map(plain)
      .join('.'), manager, country, area, position, city }) => ({
    id,
    uuid: random.uuid(),
    ...time.written(random.between(200, 900)),
    username,
    email: `${username}@norvelle.example`,
    firstname: name.split(' ')[0],
    lastname: name.split(' ').slice(1).join(' '),
    fullname: name,
    phoneno1: `+31 30 ${random.digits(3)} ${random.digits(2)} ${random.digits(2)}`,
    country_id: country,
    city,
    position,
    manager_id: manager,
    business_area: area,
    is_active: 1,
    left_norvelle: 0,
    roles: { data: [ROLES[country]] },
  }));
}
