/*
 * Shows the surveys offered for a visit, open ones as links to their questions and answered ones
 * as done. The list and its state come from the `VisitSurveys` object that the parent passes in;
 * the card itself loads nothing, though its retry calls `ask` on that object. With no survey to
 * list it shows one of three things: that the surveys are missing, that there are none, or that
 * they are still loading.
 */
import { ChangeDetectionStrategy, Component, computed, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmarkCircle, clipboardOutline } from 'ionicons/icons';
import { CardComponent } from '../../../../shared/ui/card.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { RowsComponent } from '../../../../shared/ui/rows.component';
import type { VisitSurveys } from './visit-surveys';

/** As many are shown at once; more open with a tap. */
const FEW = 4;

/** The surveys that a visit can answer, and those it has answered. */
@Component({
  selector: 'app-survey-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, IonIcon, ListStateComponent, RowComponent, RowsComponent, TranslatePipe],
  template: `<app-card title="visitPlanningTalu.buttons.surveys" [count]="count()" [(open)]="open">
    @if (count()) {
      <app-rows>
        @for (survey of surveys().offered(); track survey.campaignId + ' ' + survey.id) {
          <app-row
            [class.done]="!survey.isAvailable"
            [link]="
              survey.isAvailable
                ? ['/sfa-talu/visit-detail/survey-questions', survey.id, visitId(), survey.campaignId]
                : null
            "
          >
            <div class="task">
              <span>
                <strong>{{ survey.title | translate }}</strong>
                <small>{{ survey.campaignName || 'common.na' | translate }}</small>
              </span>
              <ion-icon
                [icon]="survey.isAvailable ? icons.open : icons.done"
                [attr.aria-label]="survey.isAvailable ? null : (COMPLETED | translate)"
              />
            </div>
          </app-row>
        }
      </app-rows>
    } @else if (surveys().isMissing()) {
      <app-list-state
        text="visitPlanningTalu.surveysNotHere"
        [state]="visitId() ? 'failed' : 'offline'"
        (retry)="surveys().ask()"
      />
    } @else {
      <p>
        {{
          (surveys().offered() ? 'visitPlanningTalu.noAvailableSurveys' : 'visitPlanningTalu.loadingSurveys')
            | translate
        }}
      </p>
    }
  </app-card>`,
  styleUrl: './task-card.scss',
})
export class SurveyCardComponent {
  readonly surveys = input.required<VisitSurveys>();
  /**
   * Null for a visit without an id. Missing surveys are then shown as "offline" instead of
   * "failed".
   */
  readonly visitId = input.required<number | null>();

  protected readonly COMPLETED = 'stdlistitems.selectionvisitsstatus.completed';
  protected readonly icons = { open: clipboardOutline, done: checkmarkCircle };
  /**
   * `||` turns a count of 0 into undefined, so an empty list and one not read yet look alike here.
   * The template tells them apart by `offered()` itself.
   */
  protected readonly count = computed(() => this.surveys().offered()?.length || undefined);
  /** Without any there is nothing to open. */
  protected readonly open = linkedSignal(() => {
    // Four surveys start open and five start closed. A tap of the user holds until the count
    // changes, which sets the default again; a survey that merely turns from open to done leaves
    // the card as it is.
    const count = this.count();
    return count === undefined ? undefined : count <= FEW;
  });
}
