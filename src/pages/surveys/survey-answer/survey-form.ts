import { computed, DestroyRef, effect, inject, signal, untracked } from '@angular/core';
import { UtilityService } from '../../../core/utility.service';
import type { Product } from '../../../database/entities/products/product';
import type { Survey } from '../../../database/entities/surveys/survey';
import { SurveyQuestionType, type SurveyQuestion } from '../../../database/entities/surveys/survey-question';
import type { Attachment } from '../../../database/entities/system/attachment';
import { liveRead } from '../../../shared/lists/live-read';
import { pageVisibility } from '../../../shared/lists/page-visibility';
import { valueList } from '../../../shared/pages/field-value';
import { keepInput } from '../../../shared/pages/kept-input';
import { UnsavedInputService, type OpenForm } from '../../../shared/pages/unsaved-input.service';
import { isGiven, isOutOfRange, isSame, NO_ANSWER, YES, type Answer } from './answer-values';
import { OpenSurveyService, SURVEY_TABLES, type AskedQuestion, type SurveyPlace } from './open-survey.service';
import { SurveyCurrencies } from './survey-currencies.service';

/** Milliseconds without a key after which typed text is stored. */
const PAUSE = 500;

/**
 * The answers to one survey: the stored ones, with the user's changes in their place until these are stored as well.
 * Only the changes are written, so that the answers of his other devices stay. They are stored on the device at once, and
 * sent when he saves or completes the survey, leaves it or puts the app aside.
 */
export class SurveyForm implements OpenForm {
  private readonly currencyTexts = inject(SurveyCurrencies);
  private readonly records = inject(OpenSurveyService);
  private readonly utility = inject(UtilityService);
  private readonly stored = liveRead({
    read: async () => {
      const place = this.place();
      return place ? this.records.read(place) : null;
    },
    tables: SURVEY_TABLES,
  });
  private readonly currencyList = liveRead({ read: () => this.currencyTexts.read(), tables: ['std_list_items'] });
  private readonly edits = signal<ReadonlyMap<number, Answer>>(new Map());
  private readonly writing = signal(0);
  private lastWrite: Promise<unknown> = Promise.resolve();
  private isBegun = false;
  private isUnsent = false;
  private readonly chosenProducts = new Map<string, Product>();

  readonly state = this.stored.state;
  readonly reload = () => this.stored.reload();
  readonly survey = this.stored.value;
  readonly currencies = computed(() => this.currencyList.value() ?? { all: [] });
  readonly isSaving = computed(() => this.writing() > 0);
  readonly isEditable = computed(() => {
    const { isMine, response } = this.survey() ?? {};
    return !!isMine && !!response && !response.complete;
  });
  readonly questions = computed(() => this.survey()?.questions ?? []);
  readonly shownQuestions = computed(() => this.questions().filter((question) => this.isShown(question)));
  readonly answered = computed(() => this.questions().filter((question) => this.isAnswered(question)).length);
  /** The required questions without an answer, and numbers outside their limits. */
  readonly open = computed(() =>
    this.shownQuestions().filter(
      (question) =>
        (question.required && !this.isAnswered(question)) || isOutOfRange(question, this.answerTo(question)),
    ),
  );
  readonly isChanged = computed(() => this.changes().size > 0);

  private readonly changes = computed(
    () => new Map([...this.edits()].filter(([id, answer]) => !isSame(answer, this.storedAnswer(id)))),
  );

  /** `place` is missing where a visit has no id yet. */
  constructor(private readonly place: () => SurveyPlace | undefined) {
    const [unsaved, destroyed] = [inject(UnsavedInputService), inject(DestroyRef)];
    unsaved.watch(this, destroyed);
    unsaved.whenPutAside(() => this.send(), destroyed);
    effect(() => {
      const found = this.survey();
      if (!found?.isMine || found.response || this.isBegun) return;
      this.isBegun = true;
      untracked(() => void this.begin(found.survey));
    });
    // The app may end while the field still has the focus.
    effect((onCleanup) => {
      if (!this.changes().size) return;
      const pause = setTimeout(() => void this.keep(), PAUSE);
      onCleanup(() => clearTimeout(pause));
    });
    // Where they cannot be stored, as when the system has taken the database away, they come back at the next start.
    keepInput<ReadonlyMap<number, Answer>>({
      name: () => this.survey()?.response?.uuid,
      isChanged: this.isChanged,
      typed: this.changes,
      isReady: this.isEditable,
      restore: async (typed) => {
        this.edits.update((newer) => new Map([...typed, ...newer]));
        await this.keep();
      },
    });
    pageVisibility(
      () => undefined,
      () => void this.send(),
    );
  }

  answerTo({ id }: SurveyQuestion): Answer {
    return this.edits().get(id!) ?? this.storedAnswer(id!);
  }

  photosOf({ id }: SurveyQuestion): Attachment[] {
    return this.survey()?.photos.get(id!) ?? [];
  }

  /** Of an answer that names one; it need not be on the device. */
  productOf(question: SurveyQuestion): Product | undefined {
    const id = this.answerTo(question).answer ?? '';
    return this.chosenProducts.get(id) ?? this.survey()?.products.get(id);
  }

  /** Takes what is being typed; it is stored when the user pauses, or by `keep`. */
  type(question: SurveyQuestion, answer: Partial<Answer>): void {
    if (!this.isEditable()) return;
    this.edits.update((edits) => new Map(edits).set(question.id!, { ...this.answerTo(question), ...answer }));
  }

  async choose(question: SurveyQuestion, answer: Partial<Answer>): Promise<void> {
    this.type(question, answer);
    await this.keep();
  }

  async chooseProduct(question: SurveyQuestion, product: Product): Promise<void> {
    const id = String(product.id);
    this.chosenProducts.set(id, product);
    await this.choose(question, { answer: id });
  }

  /** Stores what was changed. False when that failed, of which the user is told. */
  async keep(): Promise<boolean> {
    return this.store(async () => {
      const response = this.survey()?.response;
      if (!response) return;
      const [edits, changes] = [this.edits(), this.changes()];
      if (changes.size) {
        await this.records.keep(response, changes);
        this.isUnsent = true;
        await this.stored.reload();
      }
      // What was typed meanwhile waits for the next time.
      this.edits.update((now) => new Map([...now].filter(([id, answer]) => edits.get(id) !== answer)));
    });
  }

  async save(): Promise<boolean> {
    if (!(await this.keep())) return false;
    await this.send();
    this.tellSaved();
    return true;
  }

  /** What leaves no question open is final: nobody can change it any more. */
  async complete(): Promise<boolean> {
    const hidden = this.questions().filter((question) => !this.isShown(question));
    const ids = hidden.map(({ id }) => id!);
    this.edits.update((edits) => new Map([...edits].filter(([id]) => !ids.includes(id))));
    if (!(await this.keep())) return false;
    const isComplete = await this.store(async () => {
      const { response, answers } = this.survey()!;
      await this.records.drop(ids.flatMap((id) => answers.get(id) ?? []));
      await this.records.gather({
        ...this.survey()!,
        answers: new Map([...answers].filter(([id]) => !ids.includes(id))),
      });
      await this.records.complete(response!, this.place()!);
      this.isUnsent = true;
      await this.send();
      await this.stored.reload();
    });
    if (isComplete) this.tellSaved();
    return isComplete;
  }

  /** Empties every answer but the photos, which are deleted one by one. */
  async clear(): Promise<void> {
    for (const question of this.questions()) {
      const hasPhotos = question.type_id === SurveyQuestionType.ATTACHMENT;
      if (!hasPhotos && !isSame(this.answerTo(question), NO_ANSWER)) this.type(question, NO_ANSWER);
    }
    await this.keep();
  }

  async addPhotos(question: SurveyQuestion, addresses: string[]): Promise<void> {
    if (!addresses.length || !this.isEditable()) return;
    await this.store(async () => {
      await this.records.addPhotos(this.survey()!, question, addresses);
      await this.photosChanged();
    });
  }

  async removePhoto(photo: Attachment): Promise<boolean> {
    return this.store(async () => {
      await this.records.removePhoto(photo);
      await this.photosChanged();
    });
  }

  /** Drops the changes that could not be stored. All others are stored already. */
  cancel(): void {
    this.edits.set(new Map());
  }

  leave(): Promise<boolean> {
    return this.keep();
  }

  /** A survey counts as begun as soon as it is opened. */
  private async begin(survey: Survey): Promise<void> {
    await this.store(async () => {
      await this.records.begin(survey, this.place()!);
      this.isUnsent = true;
      await this.stored.reload();
    });
    await this.send();
  }

  private tellSaved(): void {
    this.utility.presentI18nToast({ key: 'surveys.message.info.savedSucceed', color: 'success' });
  }

  private isShown({ conditional_id }: AskedQuestion): boolean {
    return !conditional_id || (this.edits().get(conditional_id) ?? this.storedAnswer(conditional_id)).answer === YES;
  }

  private isAnswered(question: SurveyQuestion): boolean {
    if (question.type_id !== SurveyQuestionType.ATTACHMENT) return isGiven(question, this.answerTo(question));
    // The list also names photos of other devices that are not here.
    const listed = valueList(this.answerTo(question).answer);
    return this.photosOf(question).length > 0 || listed.some((photo) => !this.survey()?.deletedPhotos.has(photo));
  }

  private storedAnswer(questionId: number): Answer {
    const { answer, answer_meta } = this.survey()?.answers.get(questionId) ?? NO_ANSWER;
    return { answer, answer_meta };
  }

  private async photosChanged(): Promise<void> {
    this.isUnsent = true;
    await this.send();
    await this.stored.reload();
  }

  private async send(): Promise<void> {
    const response = this.survey()?.response;
    if (!this.isUnsent || !response) return;
    this.isUnsent = false;
    await this.records.send(response);
  }

  /** One after another. False when it failed: the user has been told. */
  private store(work: () => Promise<unknown>): Promise<boolean> {
    this.writing.update((count) => count + 1);
    const result = this.lastWrite.then(work).then(
      () => true,
      async (error: unknown) => {
        await this.utility.handleError(error, 'survey-questions-page');
        return false;
      },
    );
    this.lastWrite = result.finally(() => this.writing.update((count) => count - 1));
    return result;
  }
}
