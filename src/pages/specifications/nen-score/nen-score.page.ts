/*
 * Lets the user score one base: the segments pick a severity, the cards of that severity are
 * listed, and each choice or remark goes into the cards as an unsaved answer. The record editor
 * holds the score itself and treats the cards as its companions, so both are saved together. A
 * chosen extent also changes the column of the score that holds the highest condition of that
 * severity. The route's uuid starts the loading, and a successful save leads back to the list of
 * bases.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { NavController } from '@ionic/angular/nav-controller';
import { Nen2767DefectSeverity } from '../../../database/entities/specifications/nen2767-score-item';
import type { SpecificationNenScoreCard } from '../../../database/entities/specifications/specification-nen-score-card';
import { conditionOf, HIGHEST } from '../../../services/specifications/highest-condition';
import {
  SCORE_JOINS,
  SpecificationNen2767ScoreService,
} from '../../../services/specifications/specification-nen2767-score.service';
import { recordEditor } from '../../../shared/pages/record-editor';
import { RecordPageComponent } from '../../../shared/pages/record-page.component';
import { ListItemWords } from '../../../shared/pipes/list-item-words';
import { ChoiceService } from '../../../shared/ui/choice.service';
import { ListStateComponent } from '../../../shared/ui/list-state.component';
import { SegmentsComponent } from '../../../shared/ui/segments.component';
import { OpenSpecification } from '../open-specification';
import { chosenExtent, extentsOf, type Intensity } from './condition-matrix';
import { ScoreCardComponent } from './score-card.component';
import { ScoreCards } from './score-cards';

const { MINOR, MAJOR, SERIOUS } = Nen2767DefectSeverity;

/** Scores the condition of one base of the building, defect by defect. */
@Component({
  selector: 'page-nen-score',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListStateComponent, RecordPageComponent, ScoreCardComponent, SegmentsComponent, TranslatePipe],
  template: `<app-record-page title="nenItems.scoreCards" [editor]="editor" [name]="name()">
    @if (editor.isReadonly() && editor.isChanged()) {
      <p role="status">{{ 'specifications.message.info.locked' | translate }}</p>
    }
    <app-segments slot="top" [segments]="segments()" [(value)]="severity" />
    @for (card of shown(); track card.nen2767_score_item_id) {
      <app-score-card
        [card]="card"
        [severity]="severity()"
        [editable]="!editor.isReadonly()"
        [isOpen]="opened() === card.nen2767_score_item_id"
        (toggled)="toggle(card)"
        (chosen)="choose(card, $event)"
        (remarked)="answer(card, { comment: $event })"
      />
    } @empty {
      <app-list-state
        [state]="cards.stored.state() === 'ready' ? 'empty' : cards.stored.state()"
        [text]="cards.stored.state() === 'failed' ? '' : 'nenItems.message.info.noScoreCard'"
        (retry)="cards.stored.reload()"
      />
    }
  </app-record-page>`,
})
export class NenScorePage {
  private readonly choices = inject(ChoiceService);
  private readonly navigation = inject(NavController);
  private readonly specification = inject(OpenSpecification);
  private readonly texts = inject(TranslateService);
  private readonly words = inject(ListItemWords);

  readonly nenItemUuid = input<string>();

  /**
   * The score is passed as a function because the editor is created after the cards and takes them
   * as companions. Reading it directly here would find no editor yet.
   */
  protected readonly cards: ScoreCards = new ScoreCards(() => this.editor.storedRecord());
  protected readonly editor = recordEditor({
    service: inject(SpecificationNen2767ScoreService),
    relations: SCORE_JOINS,
    alwaysEdited: true,
    readonly: () => this.specification.isContentLocked(),
    check: () => this.specification.mayChangeContent(),
    companions: this.cards,
    leaves: 'at once',
    saved: () => this.leave(),
  });
  protected readonly severity = signal(MINOR);
  /**
   * The numbers come from the edited record, not the stored one, so a choice shows in its segment
   * before it is saved. A column without a value counts as 0.
   */
  protected readonly segments = computed(() =>
    [MINOR, MAJOR, SERIOUS].map((value) => ({
      value,
      label: `nenItems.${HIGHEST[value]}Defects`,
      note: this.editor.record()?.[HIGHEST[value]] ?? 0,
    })),
  );
  protected readonly shown = computed(() => this.cards.of(this.severity()));
  /** Which card a phone shows whole. */
  protected readonly opened = signal<number | undefined>(undefined);
  /**
   * Stays empty until the score is loaded and its base has a text, so that no title ends in a bare
   * colon.
   */
  protected readonly name = computed(() => {
    const score = this.editor.record();
    const base = score && this.words.in(score).base_value;
    return base && `${this.texts.instant('nenItems.scoreCards')}: ${base}`;
  });

  constructor() {
    // Only the uuid may start a load. Without untracked, signals that load reads on its way would
    // become dependencies too, and a change of theirs could load the record again in the middle of
    // the user's input.
    effect(() => {
      const uuid = this.nenItemUuid();
      untracked(() => void this.editor.load(uuid));
    });
  }

  protected toggle({ nen2767_score_item_id: item }: SpecificationNenScoreCard): void {
    // At most one card is open: opening another replaces it, and toggling the open one closes it.
    this.opened.update((opened) => (opened === item ? undefined : item));
  }

  /**
   * Offers the five extents for one intensity and stores the chosen one on the card. For a major
   * defect at the advanced intensity, the regular extent gives condition 3, and both the key and
   * that number are stored.
   */
  protected async choose(card: SpecificationNenScoreCard, intensity: Intensity): Promise<void> {
    // Read before the wait, so that the extents, their conditions and the column of the score
    // belong to the same severity, whatever the signal holds once the user has chosen.
    const severity = this.severity();
    // Each call of extentsOf builds new objects. The present choice is therefore found in this
    // list by its key; the object from chosenExtent itself would equal none of them.
    const extents = extentsOf(severity, intensity);
    const chosen = await this.choices.choose(
      extents.map((extent) => ({ value: extent, text: extent.text })),
      { title: `nenItems.form.${intensity}`, selection: extents.filter(({ key }) => key === chosenExtent(card, severity, intensity)?.key) }, // prettier-ignore
    );
    // Without a choice neither the card nor the score is touched.
    if (!chosen) return;
    const { key, condition } = chosen[0] as (typeof extents)[number];
    // This has to come before the highest condition is worked out, because the rows read below
    // already contain the answer given here.
    this.answer(card, { [`${intensity}_score_key`]: key, [`${intensity}_score`]: condition });
    // Taken from the stored score and not from the edited one, so that earlier unsaved choices do
    // not pass for the value from before.
    const before = this.editor.storedRecord()![HIGHEST[severity]];
    this.editor.change(HIGHEST[severity], conditionOf(severity, this.cards.rows(), before));
  }

  /** From now on the score counts as edited, also when the office gets the specification before it is saved. */
  protected answer(card: SpecificationNenScoreCard, answers: Partial<SpecificationNenScoreCard>): void {
    this.editor.edit();
    this.cards.answer(card, answers);
  }

  private leave(): void {
    void this.navigation.navigateBack(`/specifications/detail/${this.specification.specification()?.uuid}/nen2767`);
  }
}
