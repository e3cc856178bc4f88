/*
 * Turns the inputs of the page into the place of a survey, lets a form load and keep its answers,
 * and shows the questions as cards by section. The form is given the place as a signal and
 * provides the state, the questions and whether they can be edited; the template only reads from
 * it. Saving, clearing and completing run through one shared action, so they exclude each other.
 * Completing is offered only when no question is open.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { backspaceOutline, checkmarkDoneOutline, saveOutline } from 'ionicons/icons';
import { wayBack } from '../../../shared/pages/way-back';
import { ActionBarComponent } from '../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../shared/ui/action.component';
import { CardComponent } from '../../../shared/ui/card.component';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { ListStateComponent } from '../../../shared/ui/list-state.component';
import { PageComponent } from '../../../shared/ui/page.component';
import { singleAction } from '../../../shared/ui/single-action';
import type { AskedQuestion, SurveyPlace } from './open-survey.service';
import { SurveyForm } from './survey-form';
import { SurveyQuestionComponent } from './survey-question.component';

/** A survey that is answered during a visit, question by question. */
@Component({
  selector: 'page-survey-answer',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ActionBarComponent,
    ActionComponent,
    CardComponent,
    ListStateComponent,
    PageComponent,
    SurveyQuestionComponent,
    TranslatePipe,
  ],
  template: `<app-page title="surveyQuestions.label" [titleText]="form.survey()?.survey?.title">
    @if (form.questions().length; as total) {
      <p slot="top" role="status">
        {{ 'surveyQuestions.answered' | translate: { answered: form.answered(), total } }}
        @if (form.isEditable() && form.open()[0]; as next) {
          <button type="button" (click)="show(next)">
            {{ 'surveyQuestions.open' | translate: { open: form.open().length } }}
          </button>
        }
      </p>
    }
    @if (!place()) {
      <app-list-state state="empty" text="visits.message.info.synchroniseFirst" />
    } @else {
      <app-list-state
        [state]="form.state()"
        text="{{ form.state() === 'empty' ? 'records.missing' : '' }}"
        (retry)="form.reload()"
      />
    }
    @for (part of parts(); track $index) {
      <app-card [title]="part.name">
        @for (question of part.questions; track question.id) {
          <app-survey-question [id]="elementId(question)" [form]="form" [question]="question" />
        }
      </app-card>
    }
    @if (form.isEditable()) {
      <app-action-bar slot="footer">
        <app-action
          label="surveyQuestions.form.clearForm"
          [icon]="icons.backspaceOutline"
          [disabled]="acting.running()"
          (tapped)="acting.start(clear)"
        />
        <app-action
          label="surveyQuestions.form.footerButtons.save"
          [icon]="icons.saveOutline"
          [disabled]="acting.running()"
          (tapped)="acting.start(save)"
        />
        <app-action
          label="surveyQuestions.form.footerButtons.finalize"
          [icon]="icons.checkmarkDoneOutline"
          [disabled]="form.open().length > 0 || acting.running()"
          (tapped)="acting.start(complete)"
        />
      </app-action-bar>
    }
  </app-page>`,
  styles: `
    p {
      margin: 0 4px;
      color: var(--muted);
      font-variant-numeric: tabular-nums;
    }
    p > button {
      min-height: 0;
      margin: -10px 0;
      padding: 10px 8px;
      border: 0;
      background: none;
      color: var(--link);
      font: inherit;
    }
    app-card {
      padding-top: 18px;
    }
    app-survey-question + app-survey-question {
      margin-top: 18px;
      padding-top: 18px;
      border-top: 1px solid var(--line);
    }
  `,
})
export class SurveyAnswerPage {
  private readonly confirm = inject(ConfirmService);
  private readonly goBack = wayBack();

  /** One of them names the survey. */
  readonly uuid = input<string>();
  readonly id = input<string>();
  /**
   * The id of the visit. Like the other inputs it is text, which the place turns into a number.
   */
  readonly respondableId = input<string>();
  /** Only the address that names the survey by its id tells it; anything but a number means none. */
  readonly campaignId = input<string>();

  protected readonly icons = { backspaceOutline, checkmarkDoneOutline, saveOutline };
  /**
   * Undefined without a usable visit id, and the template then asks to synchronise first. Text
   * that is no number gives NaN, which becomes 0 and so counts as missing.
   */
  protected readonly place = computed<SurveyPlace | undefined>(() => {
    const visitId = Number(this.respondableId()) || 0;
    if (!visitId) return undefined;
    const uuid = this.uuid();
    // The uuid goes before the id. The campaign is left out here rather than set to 0, because 0
    // would ask for a response without a campaign, while leaving it out accepts any.
    if (uuid) return { survey: { uuid }, visitId };
    // A campaign of "7" becomes 7, and a missing one becomes 0.
    return { survey: { id: Number(this.id()) || 0 }, visitId, campaignId: Number(this.campaignId()) || 0 };
  });
  /**
   * Gets the signal, not its value: the inputs are not set yet while the fields are initialised.
   * It has to stand below the place, as fields are initialised in order.
   */
  protected readonly form = new SurveyForm(this.place);
  /** The questions in the order in which they are asked, with the names of their sections. */
  protected readonly parts = computed(() => {
    // Only neighbours are put together. Questions of the sections A, A, B, A make three parts, A
    // with two questions, then B, then A again. As a name can come twice, the template tracks the
    // parts by index.
    const parts: { name: string; questions: AskedQuestion[] }[] = [];
    for (const question of this.form.shownQuestions()) {
      const name = question.section_name ?? '';
      // For the first question there is no last part, and undefined differs from every name, the
      // empty one included. So a part is there whenever the next line needs it.
      if (parts.at(-1)?.name !== name) parts.push({ name, questions: [] });
      parts.at(-1)!.questions.push(question);
    }
    return parts;
  });

  /**
   * Used both for the id of the element and for finding it again, so the two cannot drift apart.
   */
  protected elementId({ id }: AskedQuestion): string {
    return `question-${id}`;
  }

  /** What keeps the survey from being completed may be far down. */
  protected show(question: AskedQuestion): void {
    // Does nothing when the question has no element on the page.
    document.getElementById(this.elementId(question))?.scrollIntoView({ block: 'center', behavior: 'smooth' });
  }

  /**
   * The three buttons share this action and are all disabled while it runs, so that answers are
   * not cleared while they are being saved or completed.
   */
  protected readonly acting = singleAction((action: () => Promise<unknown>) => action(), 'survey-questions-page');
  /**
   * An arrow function, as the template passes it on without calling it and it still needs its
   * "this".
   */
  protected readonly save = () => this.form.save();
  protected readonly clear = async () => {
    if (await this.confirm.askFor('surveys.message.dialog.clearAnswers', { destructive: true }))
      await this.form.clear();
  };
  protected readonly complete = async () => {
    if (!(await this.confirm.askFor('surveys.message.dialog.completeSurvey'))) return;
    // Leaves the page only when the form reports success; otherwise the user stays with the
    // answers.
    if (await this.form.complete()) this.goBack();
  };
}
