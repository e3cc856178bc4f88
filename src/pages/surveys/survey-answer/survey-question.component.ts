/*
 * Shows one survey question with a field for its type and hands what the user enters to the form.
 * The component keeps no copy of the answer: its computed values derive from the form, and its
 * handlers write back through the form's `type`, `choose` or `chooseProduct`. A change therefore
 * returns through the signals and updates the field, the unit and the read-only text together.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, ViewEncapsulation } from '@angular/core';
import { IonInput } from '@ionic/angular/ion-input';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { SurveyQuestionType } from '../../../database/entities/surveys/survey-question';
import { PickerService } from '../../../shared/pickers/picker.service';
import { ChoiceService } from '../../../shared/ui/choice.service';
import { correctInput } from '../../../shared/ui/correct-input';
import { DatePickerComponent } from '../../../shared/ui/date-picker.component';
import { FieldComponent } from '../../../shared/ui/field.component';
import { AnswerOptionsComponent } from './answer-options.component';
import {
  currencyOf,
  isNumeric,
  isOutOfRange,
  limitsOf,
  NO_ANSWER,
  optionsOf,
  tick,
  tickedKeys,
  typedNumber,
  YES,
  type Answer,
} from './answer-values';
import type { AskedQuestion } from './open-survey.service';
import { QuestionPhotosComponent } from './question-photos.component';
import type { SurveyForm } from './survey-form';
import { SurveyProductModal } from './survey-product.modal';

/**
 * Answers are stored as text, so a no is a given answer of its own and differs from the empty text
 * of an unanswered question.
 */
const NO = 'false';

/** One question with the field of its type. What is chosen is stored at once, what is typed when the field is left. */
@Component({
  selector: 'app-survey-question',
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  imports: [
    AnswerOptionsComponent,
    DatePickerComponent,
    FieldComponent,
    IonInput,
    IonTextarea,
    QuestionPhotosComponent,
    TranslatePipe,
  ],
  templateUrl: './survey-question.component.html',
  styleUrl: './survey-question.component.scss',
})
export class SurveyQuestionComponent {
  private readonly choices = inject(ChoiceService);
  private readonly pickers = inject(PickerService);
  private readonly texts = inject(TranslateService);

  readonly form = input.required<SurveyForm>();
  readonly question = input.required<AskedQuestion>();

  /**
   * Templates reach only members of the class, so the enum and the empty answer are exposed here.
   */
  protected readonly types = SurveyQuestionType;
  protected readonly none = NO_ANSWER;
  /**
   * Includes changes that are not stored yet, as the form prefers its edits to the stored answer.
   */
  private readonly answer = computed(() => this.form().answerTo(this.question()));
  protected readonly text = computed(() => this.answer().answer ?? '');
  /**
   * Keeps the date part of a stored time: '2030-05-17T08:00:00' becomes '2030-05-17', and an empty
   * answer stays empty.
   */
  protected readonly day = computed(() => this.text().slice(0, 10));
  /**
   * The currency saved with the answer wins over the user's own. It can be undefined while the
   * currencies are still loading.
   */
  protected readonly currency = computed(() => currencyOf(this.answer()) ?? this.form().currencies().own);
  /**
   * Undefined when no product is chosen or the chosen one is not on the device.
   */
  protected readonly productName = computed(() => this.form().productOf(this.question())?.name);
  protected readonly ticked = computed(() => tickedKeys(this.answer()));
  protected readonly isNumeric = computed(() => isNumeric(this.question().type_id));
  protected readonly isOutOfRange = computed(() => isOutOfRange(this.question(), this.answer()));
  /**
   * False for other types, so readers have to replace it before they put it into a text.
   */
  protected readonly unit = computed(() => {
    const { type_id, question_meta_object } = this.question();
    const hasUnit = [SurveyQuestionType.QUANTITY, SurveyQuestionType.PERCENTAGE].includes(type_id);
    return hasUnit && question_meta_object.quantity_unit;
  });
  /**
   * Only undefined limits are dropped, so a limit of 0 is still shown.
   */
  protected readonly limits = computed(() =>
    Object.entries(limitsOf(this.question()))
      .filter(([, limit]) => limit !== undefined)
      .map(([name, limit]) => this.texts.instant(`surveyQuestions.form.${name}`, { [name]: limit }))
      .join(' · '),
  );
  protected readonly options = computed(() => optionsOf(this.question()).map(([value, text]) => ({ value, text })));
  /** Their answer is the text of the option. */
  protected readonly radios = computed(() => this.options().map(({ text }) => ({ value: text, text })));
  protected readonly yesOrNo = computed(() =>
    [YES, NO].map((value) => ({
      value,
      text: this.texts.instant(`surveyQuestions.form.checkbox.option.${value === YES ? 'yes' : 'no'}`) as string,
    })),
  );
  /**
   * An empty answer offers nothing to clear, even for these types.
   */
  protected readonly isClearable = computed(() => {
    const { SINGLE_CHOICE_DROPDOWN, SINGLE_CHOICE_PRODUCT_DROPDOWN, CURRENCY } = SurveyQuestionType;
    const types = [SINGLE_CHOICE_DROPDOWN, SINGLE_CHOICE_PRODUCT_DROPDOWN, CURRENCY];
    return types.includes(this.question().type_id) && !!this.text();
  });

  /** What stands there when nothing can be changed. */
  protected readonly shownAnswer = computed(() => {
    const text = this.text();
    switch (this.question().type_id) {
      case SurveyQuestionType.CHECKBOX:
        return this.yesOrNo().find(({ value }) => value === text)?.text;
      case SurveyQuestionType.MULTIPLE_CHOICE_DROPDOWN:
        return this.options()
          .filter(({ value }) => this.ticked().includes(value))
          .map((option) => option.text)
          .join(', ');
      case SurveyQuestionType.SINGLE_CHOICE_PRODUCT_DROPDOWN:
        return this.productName();
      case SurveyQuestionType.DATE:
        return this.day();
      case SurveyQuestionType.CURRENCY:
        // An empty amount gives an empty text rather than a currency standing alone; '12' with the
        // currency 'EUR' gives 'EUR 12'.
        return text && `${this.currency() ?? ''} ${text}`;
      default:
        return text && `${text} ${this.unit() || ''}`;
    }
  });

  /**
   * An emptied field can report null, which is stored as an empty text. The form waits for a pause
   * in typing before it stores this.
   */
  protected type(text: string | null | undefined): void {
    this.form().type(this.question(), { answer: text ?? '' });
  }

  protected typeNumber(event: Event): void {
    const text = correctInput(event, (typed) => typedNumber(typed, this.question().type_id));
    const isAmount = this.question().type_id === SurveyQuestionType.CURRENCY;
    // The currency on display may be just the default and not part of the answer yet. Sending it
    // along with the amount fixes it, so that a later change of the default does not alter what
    // was answered. Other types leave `answer_meta` untouched.
    this.form().type(this.question(), { answer: text, ...(isAmount && { answer_meta: this.currency() ?? null }) });
  }

  protected choose(answer: Partial<Answer>): void {
    // Not awaited, since the form reports a failed write to the user itself.
    void this.form().choose(this.question(), answer);
  }

  protected chooseOne(value: string): void {
    // Choosing the current value again takes it back: with 'true' stored, a second 'true' gives an
    // empty answer.
    this.choose({ answer: value === this.text() ? '' : value });
  }

  protected tick(key: string): void {
    // Several keys share one answer, so the new one is worked out from the current answer instead
    // of replacing it.
    this.choose(tick(this.question(), this.answer(), key));
  }

  protected async openChoice(): Promise<void> {
    const keys = this.options().map(({ value }) => value);
    const key = await this.chooseText(keys, this.question().question, this.text());
    // Undefined means that nothing was picked, and the old answer stays.
    if (key !== undefined) this.choose({ answer: key });
  }

  protected async openCurrencies(): Promise<void> {
    const { all } = this.form().currencies();
    const currency = await this.chooseText(all, this.question().question, this.currency());
    // Passes on the currency alone; the form merges it into the answer, so the amount is kept.
    if (currency !== undefined) this.choose({ answer_meta: currency });
  }

  protected async openProducts(): Promise<void> {
    const product = await this.pickers.open(SurveyProductModal, { pricelistId: this.question().pricelist_id });
    // The form gets the whole product and not just its id, so that its name can be shown even
    // before the stored answer is read again.
    if (product) await this.form().chooseProduct(this.question(), product);
  }

  private async chooseText(texts: string[], title: string, chosen?: string): Promise<string | undefined> {
    const choices = texts.map((text) => ({ value: text, text }));
    // The result is a list, or nothing when no choice was made. The empty list in its place makes
    // `text` undefined, which the callers check for.
    const [text] = (await this.choices.choose(choices, { title, plain: true, selection: [chosen] })) ?? [];
    return text as string | undefined;
  }
}
