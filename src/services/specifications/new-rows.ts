/**
 * For rows that two devices can each make under the same uuid: one that was never sent is not merged with that of the
 * other device when it is read. The two are joined when it is sent.
 */
export const isOnlyHere = (here: string): string => `${here}.id IS NULL`;
