/*
 * Lists the scores of the open specification, one card for each base, with the highest condition
 * per severity and the conclusion. The id of the specification drives a live read of the local
 * scores. Each card links to the page that scores its defects, and its button opens the conclusion
 * in a modal. Three situations are kept apart: the specification is not read yet, it has no
 * scores, or there are scores to show.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import type { SpecificationNen2767Score } from '../../../database/entities/specifications/specification-nen2767-score';
import { NOT_DELETED } from '../../../database/where-query';
import {
  SCORE_JOINS,
  SpecificationNen2767ScoreService,
} from '../../../services/specifications/specification-nen2767-score.service';
import { liveRead } from '../../../shared/lists/live-read';
import { PickerService } from '../../../shared/pickers/picker.service';
import { ListItemWords } from '../../../shared/pipes/list-item-words';
import { BadgeComponent } from '../../../shared/ui/badge.component';
import { CardComponent } from '../../../shared/ui/card.component';
import { ListStateComponent } from '../../../shared/ui/list-state.component';
import { PageComponent } from '../../../shared/ui/page.component';
import { conditionTone } from '../condition-tone';
import { OpenSpecification } from '../open-specification';
import { ConclusionModal } from './conclusion.modal';

/** In which condition the bases of the building are, such as its wood: a card for each. */
@Component({
  selector: 'page-nen2767',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BadgeComponent, CardComponent, ListStateComponent, PageComponent, RouterLink, TranslatePipe],
  template: `<app-page tab="specifications.tabs.nen2767" [titleText]="specification.name()">
    <div class="scores">
      @for (score of scores.value(); track score.uuid) {
        <app-card>
          <a [routerLink]="['/specifications/detail', specification.specification()?.uuid, 'nen2767', score.uuid]">
            <h2>{{ words.in(score).base_value }}</h2>
            <dl>
              @for (severity of severities; track severity) {
                <div>
                  <dt>{{ 'nenItems.' + severity + 'Defects' | translate }}</dt>
                  <dd>
                    <app-badge [tone]="tone(score[severity])">{{ score[severity] ?? 0 }}</app-badge>
                  </dd>
                </div>
              }
            </dl>
          </a>
          <button type="button" (click)="conclude(score)">
            <small>{{ 'nenItems.conclusion' | translate }}</small>
            <span>{{ score.conclusion || '–' }}</span>
          </button>
        </app-card>
      }
    </div>
    <app-list-state
      [state]="state()"
      [text]="state() === 'empty' ? 'nenItems.message.info.noNenItems' : ''"
      (retry)="scores.reload()"
    />
  </app-page>`,
  styleUrl: './nen2767.page.scss',
})
export class Nen2767Page {
  private readonly pickers = inject(PickerService);
  private readonly service = inject(SpecificationNen2767ScoreService);
  protected readonly words = inject(ListItemWords);
  protected readonly specification = inject(OpenSpecification);

  /**
   * These words serve twice, as columns of the score and as part of the translation keys, so they
   * have to match both. Their order is the order on the card.
   */
  protected readonly severities = ['minor', 'serious', 'major'] as const;
  protected readonly tone = conditionTone;
  /**
   * Passes on a change only when the id itself differs, not with each new version of the
   * specification object.
   */
  private readonly id = computed(() => this.specification.specification()?.id);
  /**
   * The read answers null, an empty list or the scores. Null means that it is too early to tell,
   * and the state below depends on that difference.
   */
  protected readonly scores = liveRead({
    read: async () => {
      const id = this.id();
      // The specification itself is still being read.
      if (id === undefined) return null;
      // Catches an id of null or 0, with which there is nothing to look up. The empty list leads
      // to the message that there are no scores, where null would leave the page loading.
      if (!id) return [];
      const rules = [NOT_DELETED, { property: 'specification_id', operator: '=', value: id }];
      // Sorts by a column of the joined base, so the query works only together with the joins
      // passed below.
      const orderBy = { sort: 'base.value' };
      return this.service.findLocalWhereP({ condition: 'AND', rules, orderBy }, SCORE_JOINS);
    },
    isReady: this.specification.isRead,
    tables: ['specification_nen2767_scores'],
  });

  /**
   * A read that returned null is finished as far as the live read goes. Without this case the page
   * could report an empty list while the specification itself is still on its way.
   */
  protected readonly state = computed(() => (this.scores.value() === null ? 'loading' : this.scores.state()));

  /**
   * The keys have to be named like the inputs of the modal. Nothing is awaited here because the
   * modal saves by itself, and the list reads the table of scores live.
   */
  protected conclude({ uuid }: SpecificationNen2767Score): void {
    void this.pickers.open(ConclusionModal, { uuid, specification: this.specification });
  }
}
