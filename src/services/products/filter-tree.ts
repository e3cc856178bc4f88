/** The filters under one root filter. */
export interface FilterTree {
  /** Of each filter its children, in their order. */
  graph: Record<number, number[]>;
  /** Of each filter the way down from the root, both included. */
  parentPaths: Record<number, number[]>;
}

export function filterTree(root: number, filters: { id: number | null; parent_id: number | null }[]): FilterTree {
  const tree: FilterTree = { graph: {}, parentPaths: { [root]: [root] } };
  const children = new Map<number | null, number[]>();
  for (const { id, parent_id } of filters) {
    const siblings = children.get(parent_id);
    if (siblings) siblings.push(id!);
    else children.set(parent_id, [id!]);
  }
  const waiting = [root];
  for (const id of waiting) {
    // One that is in the tree already would lead around in a circle.
    const ids = (children.get(id) ?? []).filter((child) => !tree.parentPaths[child]);
    tree.graph[id] = ids;
    for (const child of ids) tree.parentPaths[child] = [...tree.parentPaths[id], child];
    waiting.push(...ids);
  }
  return tree;
}

/** A filter and everything below it, depth first. */
export function filtersBelow(filterId: number, graph: FilterTree['graph']): number[] {
  const found = new Set<number>();
  const waiting = [filterId];
  while (waiting.length) {
    const id = waiting.pop()!;
    if (found.has(id)) continue;
    found.add(id);
    waiting.push(...(graph[id] ?? []));
  }
  return [...found];
}
