/** What a plan's figures need to know of an account. */
export interface TargetAccount {
  id: number | null;
  /** How many visits it should get in the plan. */
  engagement_target: number | null;
}

/** How many of the visits, each given by its account, count towards the targets: no account counts beyond its own. */
export function countEngagementVisits(visits: (number | null)[], accounts: TargetAccount[]): number {
  const planned = new Map<number | null, number>();
  for (const account of visits) planned.set(account, (planned.get(account) ?? 0) + 1);
  return accounts.reduce(
    (sum, { id, engagement_target }) => sum + Math.min(planned.get(id) ?? 0, engagement_target ?? 0),
    0,
  );
}
