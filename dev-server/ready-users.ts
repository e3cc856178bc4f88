/** One password for all ready users: the local back end holds nothing but generated records. */
export const READY_PASSWORD = process.env['DEMO_PASSWORD'] ?? 'demo1234';

/** Who can log in. */
export const READY_USERS = [
  {
    username: 'rep.quorvane',
    purpose: 'Quorvane, coatings: a tour of all that a representative can do, with specifications and store visits',
  },
  {
    username: 'coatings.quorvane',
    purpose: 'Quorvane, coatings: activities, orders, contacts, opportunities, projects',
  },
  { username: 'specifier.quorvane', purpose: 'Quorvane, coatings: specifications of building projects' },
  {
    username: 'specifier-uk.quorvane',
    purpose: 'Quorvane, coatings: the same in the United Kingdom, without approvals',
  },
  {
    username: 'manager.quorvane',
    purpose: 'Quorvane, coatings: manager of rep, coatings, specifier and deco, who approves their requests',
  },
  {
    username: 'deco.quorvane',
    purpose: 'Quorvane, decorative paints: accounts, orders, and visits that can be changed where they are shown',
  },
  { username: 'stores.quorvane', purpose: 'Quorvane, stores: representative who plans and carries out store visits' },
  {
    username: 'stores-manager.quorvane',
    purpose: 'Quorvane, stores: manager who approves the plans of stores.quorvane',
  },
  {
    username: 'stores-deputy.quorvane',
    purpose: 'Quorvane, stores: second manager, who has nothing until a plan is forwarded to him',
  },
  { username: 'rep.sfa', purpose: 'Pellix SFA: representative with visits and orders; both need approval' },
  {
    username: 'planner.sfa',
    purpose: 'Pellix SFA: planner with orders and pricing rules, who is asked for a mileage before anything else',
  },
  { username: 'telesales.sfa', purpose: 'Pellix SFA: tele-sales, distributors and e-mailed orders; needs no approval' },
  { username: 'manager.sfa', purpose: 'Pellix SFA: manager of the three above, who approves their visit plans' },
  { username: 'director.sfa', purpose: 'Pellix SFA: manager of manager.sfa, with the figures of everybody under him' },
] as const;

/**
 * The union of the usernames above, taken from the list so that the two cannot drift apart. It
 * works because of "as const": without it each username would widen to string, and this type would
 * accept any text. Indexing with number gives the union of the entries, and 'username' then picks
 * the literal from each. A new entry extends the type by itself; renaming or removing one turns
 * each typed use of the old name into a compile error. The type is gone at run time, so a name
 * that arrives in a request still has to be looked up in READY_USERS.
 */
export type ReadyUser = (typeof READY_USERS)[number]['username'];
