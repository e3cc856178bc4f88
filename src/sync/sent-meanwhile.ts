import type { Connection } from '../database/connection';

interface Sent {
  answers: number;
  /** The number of the last answer to each row, by its uuid. */
  latest: Map<string, number>;
}

const byConnection = new WeakMap<Connection, Sent>();

function sentOver(connection: Connection): Sent {
  if (!byConnection.has(connection)) byConnection.set(connection, { answers: 0, latest: new Map() });
  return byConnection.get(connection)!;
}

/** Notes that the back end has answered what was sent of a row. */
export function noteAnswer(connection: Connection, uuid: string): void {
  const sent = sentOver(connection);
  sent.latest.set(uuid, ++sent.answers);
}

/** Ask before the back end is asked for rows: it marks the moment for `answeredSince`. */
export const answersSoFar = (connection: Connection): number => sentOver(connection).answers;

/**
 * The rows that were sent since then. What a read brings of them may be older than what has arrived, and would undo it
 * here. Their new state is as late as their sending, so the next read brings it.
 */
export const answeredSince = (connection: Connection, moment: number): string[] =>
  [...sentOver(connection).latest].flatMap(([uuid, answer]) => (answer > moment ? uuid : []));
