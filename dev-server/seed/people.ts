/*
 * Builds the list of seeded users and gives fixed ids to those whom other seed code has to find
 * again. Each row passes through the person helper, which turns grouped arguments into a Person.
 * The managers' ids tie the rows into teams, and the permission sets and regions are shared
 * constants. The sales seeding looks people up here by id to learn their region and manager, so an
 * id has to stay unique: a search by id stops at the first match.
 */
import { UserBusinessArea } from '../../src/database/entities/users/user';
import type { PermissionName } from '../held-permissions';
import type { ReadyUser } from '../ready-users';
import {
  BRITISH_SPECIFIER,
  COATINGS_REP,
  CONTACTS_REP,
  DECO_REP,
  MANAGER,
  SFA_MANAGER,
  SFA_PLANNER,
  SFA_REP,
  SFA_TELESALES,
  SPECIFIER,
  STORES_MANAGER,
  STORES_REP,
  TOUR,
} from './permissions';
import { BELGIUM, HUNGARY, INDIA, NETHERLANDS, POLAND, UNITED_KINGDOM, type Region } from './regions';

/**
 * One user before it becomes a row. Area, position and permissions are set independently, so
 * changing one does not adjust the others.
 */
export interface Person {
  id: number;
  name: string;
  /** Missing: made from the name; such a person cannot log in. */
  username?: ReadyUser;
  /**
   * Id of another entry, or the person's own id for someone who reports to himself. Null means
   * nobody is above him; whoever has work in sales.ts needs a number here, because the manager is
   * read there without a check.
   */
  manager: number | null;
  /**
   * Has to be one of the shared region constants, not a copy: sales.ts matches people to markets
   * by comparing the object itself.
   */
  region: Region;
  area: UserBusinessArea;
  position: string;
  /**
   * A plain string, so the compiler does not check it against the region. Each city used below
   * also appears in its region's list of cities.
   */
  city: string;
  /**
   * Several people hold the very same array, so changing it in place for one would change it for
   * the others.
   */
  permissions: PermissionName[];
  roles?: string[];
}

const { COATINGS, DECO } = UserBusinessArea;

/**
 * The rows of his team give their manager as the plain number 1002, so changing this constant
 * alone would leave them pointing at the old id.
 */
export const MANAGER_QUORVANE = 1002;
export const REP_QUORVANE = 1004;
export const DECO_QUORVANE = 1005;
export const COLLEAGUE_QUORVANE = 1006;
export const MANAGER_UK = 1009;
/**
 * Top of the second team, with null as manager. Two area managers refer to this id as the plain
 * number 1011.
 */
export const SFA_DIRECTOR = 1011;
export const MANAGER_SFA = 1012;
export const REP_SFA = 1013;
export const COLLEAGUE_SFA = 1014;
export const COATINGS_QUORVANE = 1017;
export const SPECIFIER_QUORVANE = 1018;
export const STORES_QUORVANE = 1021;
/**
 * Works in India but reports to the manager in Hungary, so the region, not the team, decides in
 * which market the sales data is made.
 */
export const PLANNER_SFA = 1022;
export const TELESALES_SFA = 1023;
export const SPECIFIER_UK = 1024;

/**
 * The pairs keep place and job together, so that a row stays short. The optional part is spread
 * last; without it username and roles are absent from the object rather than set to an empty
 * value.
 */
const person = (
  id: number,
  name: string,
  manager: number | null,
  [region, city]: [Region, string],
  [area, position]: [UserBusinessArea, string],
  permissions: PermissionName[],
  more: Pick<Person, 'username' | 'roles'> = {},
): Person => ({ id, name, manager, region, city, area, position, permissions, ...more });

/** The teams with their directors: one reports to himself, the other to nobody. */
export const PEOPLE: Person[] = [
  person(1001, 'Margriet Hofstra', 1001, [NETHERLANDS, 'Amsterdam'], [COATINGS, 'Sales Director'], MANAGER),
  person(MANAGER_QUORVANE, 'Pieter van Houten', 1001, [NETHERLANDS, 'Utrecht'], [COATINGS, 'Sales Manager'], MANAGER, {
    username: 'manager.quorvane',
  }),
  person(1003, 'Ellen Claes', 1001, [BELGIUM, 'Gent'], [COATINGS, 'Sales Manager'], MANAGER),
  person(REP_QUORVANE, 'Eva Vermeer', 1002, [NETHERLANDS, 'Utrecht'], [COATINGS, 'Account Manager'], TOUR, {
    username: 'rep.quorvane',
  }),
  person(DECO_QUORVANE, 'Daan Kuipers', 1002, [NETHERLANDS, 'Breda'], [DECO, 'Account Manager Deco'], DECO_REP, {
    username: 'deco.quorvane',
  }),
  person(
    COLLEAGUE_QUORVANE,
    'Joris Smeets',
    1002,
    [NETHERLANDS, 'Eindhoven'],
    [COATINGS, 'Account Manager'],
    COATINGS_REP,
  ),
  person(1007, 'Fatima Bakkali', 1002, [NETHERLANDS, 'Rotterdam'], [COATINGS, 'Technical Advisor'], COATINGS_REP),
  person(1008, 'Wout Peeters', 1003, [BELGIUM, 'Antwerpen'], [COATINGS, 'Account Manager'], COATINGS_REP),
  person(MANAGER_UK, 'Grace Whitfield', 1001, [UNITED_KINGDOM, 'Leeds'], [COATINGS, 'Account Manager'], COATINGS_REP),
  person(1010, 'Oliver Marsh', 1009, [UNITED_KINGDOM, 'York'], [DECO, 'Merchandiser'], DECO_REP),
  person(SFA_DIRECTOR, 'Gábor Szűcs', null, [HUNGARY, 'Budapest'], [DECO, 'Regional Director'], SFA_MANAGER, {
    username: 'director.sfa',
  }),
  person(MANAGER_SFA, 'Katalin Barta', 1011, [HUNGARY, 'Budapest'], [DECO, 'Area Manager'], SFA_MANAGER, {
    username: 'manager.sfa',
  }),
  person(REP_SFA, 'Bence Fülöp', MANAGER_SFA, [HUNGARY, 'Győr'], [DECO, 'Field Representative'], SFA_REP, {
    username: 'rep.sfa',
  }),
  person(COLLEAGUE_SFA, 'Réka Antal', MANAGER_SFA, [HUNGARY, 'Szeged'], [DECO, 'Field Representative'], SFA_REP),
  person(1015, 'Łukasz Zieliński', 1011, [POLAND, 'Kraków'], [DECO, 'Area Manager'], SFA_MANAGER),
  person(1016, 'Agnieszka Wróbel', 1015, [POLAND, 'Gdańsk'], [DECO, 'Field Representative'], SFA_REP),
  person(COATINGS_QUORVANE, 'Saskia Bos', 1002, [NETHERLANDS, 'Zwolle'], [COATINGS, 'Account Manager'], CONTACTS_REP, {
    username: 'coatings.quorvane',
  }),
  person(SPECIFIER_QUORVANE, 'Hidde Postma', 1002, [NETHERLANDS, 'Groningen'], [COATINGS, 'Specifier'], SPECIFIER, {
    username: 'specifier.quorvane',
  }),
  person(1019, 'Marloes Dekker', 1001, [NETHERLANDS, 'Den Haag'], [DECO, 'Store Manager'], STORES_MANAGER, {
    username: 'stores-manager.quorvane',
  }),
  person(1020, 'Tom Verhoeven', 1001, [NETHERLANDS, 'Breda'], [DECO, 'Store Manager'], STORES_MANAGER, {
    username: 'stores-deputy.quorvane',
  }),
  person(STORES_QUORVANE, 'Lotte Brouwer', 1019, [NETHERLANDS, 'Haarlem'], [DECO, 'Store Representative'], STORES_REP, {
    username: 'stores.quorvane',
    roles: ['CRM_APP_VISIT_PLAN'],
  }),
  person(PLANNER_SFA, 'Anjali Deshmukh', MANAGER_SFA, [INDIA, 'Pune'], [DECO, 'Field Representative'], SFA_PLANNER, {
    username: 'planner.sfa',
  }),
  person(TELESALES_SFA, 'Zoltán Kerekes', MANAGER_SFA, [HUNGARY, 'Pécs'], [DECO, 'Tele-sales'], SFA_TELESALES, {
    username: 'telesales.sfa',
  }),
  person(
    SPECIFIER_UK,
    'Harriet Lowe',
    MANAGER_UK,
    [UNITED_KINGDOM, 'Leeds'],
    [COATINGS, 'Specifier'],
    BRITISH_SPECIFIER,
    {
      username: 'specifier-uk.quorvane',
    },
  ),
];
