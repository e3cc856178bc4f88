import type { Action } from './actions';

/** Leaves out whatever the failure does not need, so that what remains tells why. */
export async function shorten(actions: Action[], fails: (actions: Action[]) => Promise<boolean>): Promise<Action[]> {
  let left = actions;
  for (let size = Math.ceil(left.length / 2); size >= 1; size = size === 1 ? 0 : Math.ceil(size / 2)) {
    for (let start = 0; start < left.length;) {
      const shorter = [...left.slice(0, start), ...left.slice(start + size)];
      if (await fails(shorter)) left = shorter;
      else start += size;
    }
  }
  return left;
}
