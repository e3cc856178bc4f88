import { Nen2767DefectSeverity } from '../../database/entities/specifications/nen2767-score-item';
import type { SpecificationNenScoreCard } from '../../database/entities/specifications/specification-nen-score-card';

/** In which column a score keeps the highest condition of each severity. */
export const HIGHEST = {
  [Nen2767DefectSeverity.MINOR]: 'minor',
  [Nen2767DefectSeverity.MAJOR]: 'major',
  [Nen2767DefectSeverity.SERIOUS]: 'serious',
} as const;

type Conditions = Pick<SpecificationNenScoreCard, 'begin_score' | 'advanced_score' | 'end_score'>;

/** The highest condition of the cards. Of each counts its last intensity that is worse than its first one. */
export const highestCondition = (cards: Conditions[]): number =>
  Math.max(
    0,
    ...cards.map(({ begin_score, advanced_score, end_score }) => {
      const begin = begin_score ?? 0;
      return [end_score, advanced_score].find((later) => (later ?? 0) > begin) ?? begin;
    }),
  );

/**
 * The highest condition of one severity among all cards of a score. Where the catalogue no longer has the question of a card,
 * nobody knows its severity: then the condition is not lower than it was.
 */
export function conditionOf(severity: number, cards: SpecificationNenScoreCard[], before: number | null): number {
  const severityOf = (card: SpecificationNenScoreCard) => card.nen2767_score_item_classification_id;
  const highest = highestCondition(cards.filter((card) => severityOf(card) === severity));
  return cards.every(severityOf) ? highest : Math.max(highest, before ?? 0);
}
