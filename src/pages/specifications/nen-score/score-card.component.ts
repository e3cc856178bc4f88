/*
 * Shows one defect with its extent and condition at each intensity, and a field for remarks. It
 * keeps no state and stores nothing: choices, remarks and the wish to open or close go out as
 * events, and the result comes back through the inputs. Name and scores are computed from those
 * inputs, so a new card object redraws them.
 */
import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronDownOutline } from 'ionicons/icons';
import type { Nen2767DefectSeverity } from '../../../database/entities/specifications/nen2767-score-item';
import type { SpecificationNenScoreCard } from '../../../database/entities/specifications/specification-nen-score-card';
import { BadgeComponent } from '../../../shared/ui/badge.component';
import { CardComponent } from '../../../shared/ui/card.component';
import { FieldComponent } from '../../../shared/ui/field.component';
import { conditionTone } from '../condition-tone';
import { chosenExtent, INTENSITIES, type Intensity } from './condition-matrix';

/** One defect: how much of the building part has it, at each intensity. A phone shows that once the card is opened. */
@Component({
  selector: 'app-score-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BadgeComponent, CardComponent, FieldComponent, IonIcon, IonTextarea, TranslatePipe],
  template: `<app-card>
    <h2 class="wide">{{ name() }}</h2>
    <button class="narrow" type="button" [attr.aria-expanded]="isOpen()" (click)="toggled.emit()">
      <h2>{{ name() }}</h2>
      @if (!isOpen()) {
        @for (score of scores(); track score.intensity) {
          <app-badge [tone]="tone(score.condition)">{{ score.condition }}</app-badge>
        }
      }
      <ion-icon [icon]="arrow" aria-hidden="true" />
    </button>
    <div class="scores" [class.wide]="!isOpen()">
      @for (score of scores(); track score.intensity) {
        <app-field [label]="'nenItems.form.' + score.intensity" [value]="score.text | translate">
          @if (editable()) {
            <button type="button" (click)="chosen.emit(score.intensity)">{{ score.text | translate }}</button>
          }
        </app-field>
        <app-badge [tone]="tone(score.condition)">{{ score.condition }}</app-badge>
      }
    </div>
    <app-field label="nenItems.form.remarks" [value]="card().comment">
      @if (editable()) {
        <ion-textarea
          autocapitalize="sentences"
          [rows]="1"
          [autoGrow]="true"
          [value]="card().comment"
          (ionInput)="remarked.emit($event.detail.value ?? '')"
        />
      }
    </app-field>
  </app-card>`,
  styleUrl: './score-card.component.scss',
})
export class ScoreCardComponent {
  readonly card = input.required<SpecificationNenScoreCard>();
  /**
   * Has to be the severity of this very card, as it selects the row in which a bare condition is
   * looked up. A begin condition of 2 means general for a minor defect, regular for a major one
   * and considerably for a serious one.
   */
  readonly severity = input.required<Nen2767DefectSeverity>();
  readonly editable = input(false);
  readonly isOpen = input(false);
  /**
   * Only asks for the change. The card stays as it is until the parent sets isOpen.
   */
  readonly toggled = output<void>();
  /** The user wants to choose an extent. */
  readonly chosen = output<Intensity>();
  /**
   * Carries the whole text with each input, and an empty string once the field is cleared.
   */
  readonly remarked = output<string>();

  protected readonly arrow = chevronDownOutline;
  protected readonly tone = conditionTone;
  protected readonly name = computed(() => `${this.card().number ?? ''} ${this.card().description ?? ''}`);
  /**
   * An intensity without a score shows 0. The text stays empty where the extent is not certain: a
   * minor defect with begin condition 1 and no key shows the 1 without a word beside it, since
   * four extents would fit.
   */
  protected readonly scores = computed(() =>
    INTENSITIES.map((intensity) => ({
      intensity,
      condition: this.card()[`${intensity}_score`] ?? 0,
      text: chosenExtent(this.card(), this.severity(), intensity)?.text ?? '',
    })),
  );
}
