import { Nen2767DefectSeverity } from '../../../database/entities/specifications/nen2767-score-item';
import type { SpecificationNenScoreCard } from '../../../database/entities/specifications/specification-nen-score-card';

const { MINOR, MAJOR, SERIOUS } = Nen2767DefectSeverity;

/** How far a defect has come. */
export const INTENSITIES = ['begin', 'advanced', 'end'] as const;
export type Intensity = (typeof INTENSITIES)[number];

/** How much of the building part has it. */
const EXTENTS = ['accidental', 'local', 'regular', 'considerably', 'general'];

/** The condition after NEN 2767, from 1 to 6, for each extent in its order. */
const CONDITIONS: Record<Nen2767DefectSeverity, Record<Intensity, number[]>> = {
  [MINOR]: { begin: [1, 1, 1, 1, 2], advanced: [1, 1, 1, 2, 3], end: [1, 1, 2, 3, 4] },
  [MAJOR]: { begin: [1, 1, 2, 3, 4], advanced: [1, 2, 3, 4, 5], end: [2, 3, 4, 5, 6] },
  [SERIOUS]: { begin: [1, 1, 1, 2, 3], advanced: [1, 1, 2, 3, 4], end: [1, 2, 3, 4, 5] },
};

export interface Extent {
  /** What the card stores. */
  key: string;
  /** A translation key. */
  text: string;
  condition: number;
}

export const extentsOf = (severity: Nen2767DefectSeverity, intensity: Intensity): Extent[] =>
  EXTENTS.map((extent, place) => {
    const text = `nenItems.form.scoreOption.${extent}`;
    // For serious defects the reports expect this one word in place of the translation key.
    const key = severity === SERIOUS && extent === 'accidental' ? 'Accidental' : text;
    return { key, text, condition: CONDITIONS[severity][intensity][place] };
  });

type Answers = Pick<SpecificationNenScoreCard, `${Intensity}_score` | `${Intensity}_score_key`>;

/** The extent that was chosen. Other programs store the condition alone, which tells only where it fits one extent. */
export function chosenExtent(card: Answers, severity: Nen2767DefectSeverity, intensity: Intensity): Extent | undefined {
  const extents = extentsOf(severity, intensity);
  const key = card[`${intensity}_score_key`];
  if (key) return extents.find((extent) => extent.key === key || extent.text === key);
  const fitting = extents.filter(({ condition }) => condition === card[`${intensity}_score`]);
  return fitting.length === 1 ? fitting[0] : undefined;
}
