/**
 * The uuid of a row of which a parent has one for each choice, such as each building part of the catalogue. It is made
 * of the parent's uuid and the choice, so that two devices that choose the same make the same row. For that it changes
 * one end of the parent's uuid; where the parent got its own uuid in this way, its rows take the other end.
 */
export const sharedUuid = (parent: string, choice: number, end: 'first' | 'last' = 'last'): string =>
  replaced(parent, end, (digits) => digits ^ choice);

/** The uuid of the same choice after it was taken back: a uuid never comes twice. */
export const uuidAfter = (uuid: string): string => replaced(uuid, 'first', (digits) => digits + 1);

/** The uuid for a new row of a choice, where rows of it may be here already, deleted ones too. */
export function freeUuid(uuid: string, known: readonly { uuid: string }[]): string {
  return known.some((row) => row.uuid === uuid) ? freeUuid(uuidAfter(uuid), known) : uuid;
}

/** How often a choice may have been taken back before, so that two devices still make it as one row. */
const TRIES = 3;

/** The uuids that are tried for a new row, in this order, when its own is taken. */
export function uuidsAfter(uuid: string): string[] {
  const uuids = [uuid];
  while (uuids.length <= TRIES) uuids.push(uuidAfter(uuids.at(-1)!));
  return uuids.slice(1);
}

function replaced(uuid: string, end: 'first' | 'last', change: (digits: number) => number): string {
  const start = end === 'first' ? 0 : Math.max(uuid.length - 8, 0);
  const digits = change(parseInt(uuid.slice(start, start + 8), 16)) >>> 0;
  return uuid.slice(0, start) + digits.toString(16).padStart(8, '0') + uuid.slice(start + 8);
}
