import { DateTimeHelper } from '../../core/date-time-helper';
import type { Case } from '../../database/entities/cases/case';
import type { RemoteRow } from '../../sync/remote-api.service';

/** How far the clocks of the device and the back end may differ. */
const CLOCK_DIFFERENCE = 60 * 60 * 1000;

const SAME = ['account_id', 'reporter_uuid', 'summary', 'description'] as const;

/** Finds what the back end made of a case whose answer was lost: it has an uuid of its own, but says the same. */
export function findSentCase(created: Case, cases: RemoteRow[]): RemoteRow | undefined {
  const since = DateTimeHelper.toInstant(created.created_at!) - CLOCK_DIFFERENCE;
  return cases.find(
    (each) =>
      SAME.every((name) => each[name] === created[name]) &&
      DateTimeHelper.toInstant(each['created_at'] as string) >= since,
  );
}
