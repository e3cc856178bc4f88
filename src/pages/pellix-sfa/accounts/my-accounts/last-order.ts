import { DateTimeHelper } from '../../../../core/date-time-helper';

export interface LastOrder {
  /** A day of the user, or the translation key that there is none. */
  day: string;
  /** Whether it is time to ask for an order, and how urgently. */
  warning?: 'wait' | 'bad';
}

/** What the last submitted order of an account tells; days are whole ones of 24 hours. */
export function lastOrder(submittedAt: string | undefined): LastOrder {
  if (!submittedAt) return { day: 'accountList.never', warning: 'bad' };
  const days = Math.floor(DateTimeHelper.hoursDifferenceFromNow({ utcDateTimeString: submittedAt }) / 24);
  return {
    day: DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString: submittedAt }).slice(0, 10),
    warning: days > 28 ? 'bad' : days > 7 ? 'wait' : undefined,
  };
}
