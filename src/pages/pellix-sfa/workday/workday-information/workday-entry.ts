import type { WorkdayInformation } from '../../../../database/entities/visits/workday-information';
import { numberProblem } from '../../../../shared/pages/field-value';

/** What there is to do about the working days. */
export interface WorkdayEntry {
  /** Today's day is over and only shown, or a day begins or ends. */
  step: 'view' | 'start' | 'end';
  /** The day that is shown or ends. */
  day?: WorkdayInformation;
  /** The mileage that was entered last. */
  previous: number | null;
}

/** Each day is ended before the next one begins. */
export function entryAfter(latest: WorkdayInformation | null, isFromToday: boolean): WorkdayEntry {
  if (latest && !latest.end_datetime) return { step: 'end', day: latest, previous: latest.start_mileage };
  if (latest && isFromToday) return { step: 'view', day: latest, previous: null };
  return { step: 'start', previous: latest?.end_mileage ?? null };
}

const isMileage = (text: string) => /^\d+$/.test(text.trim());

/** Whole kilometres, and at the end of a day a word on why they are fewer than before. */
export const mileageProblem = (mileage: string): string | null =>
  mileage && !isMileage(mileage) ? 'workdayInformation.mileageProblem' : numberProblem(mileage);

export const needsComments = ({ step, previous }: WorkdayEntry, mileage: string): boolean =>
  step === 'end' && isMileage(mileage) && Number(mileage) < (previous ?? 0);
