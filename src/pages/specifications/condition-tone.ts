import type { BadgeTone } from '../../shared/ui/badge.component';

/** How bad a condition number after NEN 2767 is, which runs from 1 to 6; 0 was never scored. */
export const conditionTone = (condition: number | null): BadgeTone => {
  if ((condition ?? 0) < 3) return 'good';
  return condition! < 5 ? 'wait' : 'bad';
};
