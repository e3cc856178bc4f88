/** One password for all ready users: the local back end holds nothing but generated records. */
export const READY_PASSWORD = process.env['DEMO_PASSWORD'] ?? 'demo1234';

/** Who can log in. */
export const READY_USERS = [
  { username: 'rep.quorvane', purpose: 'sales representative, edition Quorvane' },
  { username: 'manager.quorvane', purpose: 'manager of the representatives, edition Quorvane' },
  { username: 'deco.quorvane', purpose: 'representative for decorative paints who edits contacts, edition Quorvane' },
  { username: 'rep.sfa', purpose: 'sales representative, edition Pellix SFA' },
  { username: 'manager.sfa', purpose: 'manager of the representatives, edition Pellix SFA' },
] as const;

export type ReadyUser = (typeof READY_USERS)[number]['username'];
