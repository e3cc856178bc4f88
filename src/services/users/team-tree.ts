/** A user and whom he reports to. */
export interface Report {
  id: number;
  manager: number | null;
}

/**
 * The ids of everybody under a user: his direct reports, then those under the first of them, and so on. The walk does
 * not go on below somebody who reports to himself; `onLoop` tells of him.
 */
export function teamTree(user: number, reports: Report[], onLoop: (user: number) => void): number[] {
  const team = new Set<number>();
  const walked = new Set<number>();
  const reportsOf = new Map<number | null, number[]>();
  for (const { id, manager } of reports) {
    const ids = reportsOf.get(manager);
    if (ids) ids.push(id);
    else reportsOf.set(manager, [id]);
  }
  const walk = (manager: number): void => {
    // Users may also report to each other in a circle.
    if (walked.has(manager)) return;
    walked.add(manager);
    const ids = reportsOf.get(manager) ?? [];
    for (const id of ids) team.add(id);
    if (ids.includes(manager)) onLoop(manager);
    else ids.forEach(walk);
  };
  walk(user);
  return [...team];
}
