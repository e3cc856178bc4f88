import { readJson } from '../core/read-json';

const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/**
 * A list of uuids with what both sides have added and without what either has removed; nothing where one of them is no such
 * list. `before` was there before the first edit here, `sent` has left since without an answer.
 */
export function joinLists([before, ...sent]: string[], here: string, there: string): string | undefined {
  const [mine, theirs] = [here, there].map(uuidsIn);
  if (!mine || !theirs) return undefined;
  const [old, left] = [uuidsIn(before) ?? [], sent.flatMap((list) => uuidsIn(list) ?? [])];
  const kept = mine.filter((uuid) => theirs.includes(uuid) || !old.includes(uuid));
  const added = theirs.filter((uuid) => ![...mine, ...old, ...left].includes(uuid));
  return JSON.stringify([...kept, ...added]);
}

function uuidsIn(text: string): string[] | undefined {
  const list = text ? readJson<unknown>(text) : [];
  return Array.isArray(list) && list.every((entry) => UUID.test(String(entry))) ? (list as string[]) : undefined;
}
