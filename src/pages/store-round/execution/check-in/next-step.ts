/** In metres, between the user and the store. */
export const LARGEST_DISTANCE = 100;

export interface VisitProgress {
  isCheckedIn: boolean;
  isCheckedOut: boolean;
  hasPhoto: boolean;
  isSurveyComplete: boolean;
  /** The store is somewhere, as far as is known. */
  isStoreLocated: boolean;
  /** Null as long as nobody knows it. */
  distance: number | null;
}

export interface VisitRules {
  /** Check-in and check-out only near the store. */
  checksDistance: boolean;
  needsPhoto: boolean;
  /** Whether the user may check in far from the store. */
  mayForce: boolean;
}

/** As the texts of their buttons are named. */
export type Step = 'checkIn' | 'forceCheckin' | 'takePicture' | 'continueSurvey' | 'checkOut' | 'viewSurvey';

/** The one thing to do next in a visit. None while the position is awaited, or where only others may go on. */
export function nextStep(visit: VisitProgress, rules: VisitRules): Step | undefined {
  if (!visit.isCheckedIn) return checkIn(visit, rules);
  if (rules.needsPhoto && !visit.hasPhoto) return 'takePicture';
  if (visit.isCheckedOut) return visit.isSurveyComplete ? 'viewSurvey' : undefined;
  return visit.isSurveyComplete ? 'checkOut' : 'continueSurvey';
}

function checkIn({ isStoreLocated, distance }: VisitProgress, { checksDistance, mayForce }: VisitRules) {
  if (!checksDistance) return 'checkIn';
  if (isStoreLocated && distance === null) return undefined;
  if (isStoreLocated && distance! <= LARGEST_DISTANCE) return 'checkIn';
  return mayForce ? 'forceCheckin' : undefined;
}
