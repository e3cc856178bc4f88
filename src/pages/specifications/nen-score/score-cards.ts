import { computed, inject, signal } from '@angular/core';
import type { Nen2767DefectSeverity } from '../../../database/entities/specifications/nen2767-score-item';
import type { SpecificationNenScoreCard } from '../../../database/entities/specifications/specification-nen-score-card';
import type { SpecificationNen2767Score } from '../../../database/entities/specifications/specification-nen2767-score';
import { SpecificationNenScoreCardService } from '../../../services/specifications/specification-nen-score-card.service';
import { liveRead } from '../../../shared/lists/live-read';
import type { Companions } from '../../../shared/pages/record-editor-options';
import { chosenExtent, INTENSITIES } from './condition-matrix';

type Answers = Partial<SpecificationNenScoreCard>;

/** The cards of a score, which are saved with it. Those of a score that was never saved exist only here. */
export class ScoreCards implements Companions {
  private readonly service = inject(SpecificationNenScoreCardService);
  /** By the question of the catalogue. */
  readonly typed = signal<ReadonlyMap<number, Answers>>(new Map());

  readonly stored = liveRead({
    read: async () => {
      const score = this.score();
      return score ? this.service.getSpecificationNenScoreCards(score) : [];
    },
    tables: ['specification_nen_score_cards', 'nen2767_score_items'],
  });
  readonly rows = computed(() =>
    (this.stored.value() ?? []).map((card) => Object.assign({}, card, this.typed().get(card.nen2767_score_item_id))),
  );
  readonly isChanged = computed(() => this.typed().size > 0);
  readonly input = this;

  constructor(private readonly score: () => SpecificationNen2767Score | undefined) {}

  of(severity: Nen2767DefectSeverity): SpecificationNenScoreCard[] {
    return this.rows().filter((card) => card.nen2767_score_item_classification_id === severity);
  }

  answer({ nen2767_score_item_id: item }: SpecificationNenScoreCard, answers: Answers): void {
    this.typed.update((edits) => new Map(edits).set(item, { ...edits.get(item), ...answers }));
  }

  /** Also where they are still being read: saving them waits for that. */
  hasNewRows(): boolean {
    return !this.stored.value()?.every(({ uuid }) => uuid);
  }

  cancel(): void {
    this.typed.set(new Map());
  }

  /** With the changed columns of their score. */
  async save(score: Record<string, unknown> & { uuid: string }): Promise<void> {
    // Those that were made on another device may have arrived.
    await this.stored.reload();
    const edits = this.typed();
    const cards = this.rows().map((card) => {
      const changes = { ...keysOf(card), ...edits.get(card.nen2767_score_item_id) };
      return card.uuid ? { uuid: card.uuid, ...changes } : { ...card, ...changes };
    });
    await this.service.saveWithScore(score, cards);
    await this.stored.reload();
    // What was typed while they were written waits for the next save.
    this.typed.update((now) => new Map([...now].filter(([item, answers]) => edits.get(item) !== answers)));
  }
}

/** The extents that follow from conditions alone are stored with the next save. */
function keysOf(card: SpecificationNenScoreCard): Answers {
  const severity = card.nen2767_score_item_classification_id;
  if (!severity) return {};
  const missing = INTENSITIES.filter((intensity) => !card[`${intensity}_score_key`]);
  return Object.fromEntries(
    missing.flatMap((intensity) => {
      const extent = chosenExtent(card, severity, intensity);
      return extent ? [[`${intensity}_score_key`, extent.key]] : [];
    }),
  );
}
