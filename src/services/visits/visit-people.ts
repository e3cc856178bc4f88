import { DateTimeHelper } from '../../core/date-time-helper';
import { modelType } from '../system/model-type';
import type { VisitPerson } from './visit-attendee.service';

type Person = Pick<VisitPerson, 'kind'> & { id: number | null };

const MODELS = { user: modelType('User'), contact: modelType('Contact') };

/** Rows for people who are to take part in a visit. */
export const newAttendees = (people: Person[]): object[] =>
  people.map(({ kind, id }) => ({ attendable_type: MODELS[kind], attendable_id: id }));

/**
 * What to save after a user has changed who takes part: who stays keeps his rows. These are given as they are `now`, since
 * they may have got other uuids meanwhile.
 */
export function attendeeChanges(before: Person[], after: Person[], now: VisitPerson[]): object[] {
  const isIn = (people: Person[]) => (person: Person) =>
    people.some(({ kind, id }) => kind === person.kind && id === person.id);
  const deleted_at = DateTimeHelper.utcSqlDateTimeString();
  return [
    ...now
      .filter((person) => isIn(before)(person) && !isIn(after)(person))
      .flatMap(({ uuids }) => uuids.map((uuid) => ({ uuid, deleted_at }))),
    ...newAttendees(after.filter((person) => !isIn(before)(person) && !isIn(now)(person))),
  ];
}
