/**
 * The ids of everybody under a user: his direct reports, then those under the first of them, and so on. `reports` are
 * pairs of a manager and a user. Below somebody who reports to himself the walk does not go on; `onLoop` tells of him.
 */
export function teamTree(user: number, reports: [number, number][], onLoop: (user: number) => void): number[] {
  const reportsOf = Map.groupBy(reports, ([manager]) => manager);
  const team = new Set<number>();
  const walked = new Set<number>();
  const walk = (manager: number): void => {
    // Users may report to each other in a circle.
    if (walked.has(manager)) return;
    walked.add(manager);
    const ids = (reportsOf.get(manager) ?? []).map(([, id]) => id);
    for (const id of ids) team.add(id);
    if (ids.includes(manager)) onLoop(manager);
    else ids.forEach(walk);
  };
  walk(user);
  return [...team];
}
