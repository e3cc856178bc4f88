/*
 * Seeds the surveys of one market from two sets of question definitions, a long one about the
 * shelf and a short one about training. Each survey becomes one row, followed by a row per section
 * and then the rows of that section's questions, because the later rows carry the ids of the
 * earlier ones. A running count passes from section to section, so the questions are numbered
 * through the whole survey. The caller gets the survey rows back under three names and need not
 * look them up again.
 */
import {
  SurveyQuestionRequired,
  SurveyQuestionType,
  type QuestionMeta,
} from '../../src/database/entities/surveys/survey-question';
import type { NewRow } from './accounts';
import type { Catalogue } from './catalogue';
import type { NewRows } from './new-rows';

/**
 * Without meta a question is stored with an empty object, and without required it counts as not
 * required.
 */
interface Question {
  text: string;
  type: SurveyQuestionType;
  meta?: QuestionMeta;
  required?: boolean;
  /** Asked only when the question before was answered with yes. */
  afterYes?: boolean;
}

/**
 * The keys follow the position: 'None', 'At weekends', 'Every day' become option_1 to option_3.
 * Moving or inserting an option changes what an answer stored as a key stands for.
 */
const OPTIONS = (...options: string[]) => ({
  dropdown_options: Object.fromEntries(options.map((option, place) => [`option_${place + 1}`, option])),
});
/** Where one is chosen from a list, its key is what the user reads. */
const NAMES = (...names: string[]) => ({ dropdown_options: Object.fromEntries(names.map((name) => [name, name])) });

/** Every type of question, by section. */
const SHELF_CHECK: Record<string, Question[]> = {
  Shelf: [
    { text: 'Is our display in place?', type: SurveyQuestionType.CHECKBOX, required: true },
    { text: 'Who set it up?', type: SurveyQuestionType.TEXT, afterYes: true },
    { text: 'Photo of the shelf', type: SurveyQuestionType.ATTACHMENT, meta: { is_camera_only: true } },
    { text: 'Shelf metres for our brands', type: SurveyQuestionType.NUMBER, required: true, meta: { restriction: { min: 0, max: 40 } } }, // prettier-ignore
    { text: 'Cans on the shelf', type: SurveyQuestionType.QUANTITY, meta: { quantity_unit: 'cans' } },
    { text: 'Our share of the shelf', type: SurveyQuestionType.PERCENTAGE, meta: { quantity_unit: '%', restriction: { min: 0, max: 100 } } }, // prettier-ignore
  ],
  Competition: [
    { text: 'Strongest competitor', type: SurveyQuestionType.SINGLE_CHOICE_DROPDOWN, meta: NAMES('Dulcora', 'Farbwerk', 'Local brands') }, // prettier-ignore
    { text: 'What do they promote?', type: SurveyQuestionType.MULTIPLE_CHOICE_DROPDOWN, meta: OPTIONS('Wall paint', 'Wood care', 'Enamel', 'Primer', 'Tools', 'Nothing') }, // prettier-ignore
    { text: 'Their lowest price for white wall paint', type: SurveyQuestionType.CURRENCY },
    {
      text: 'Their staff in the store',
      type: SurveyQuestionType.RADIO,
      meta: OPTIONS('None', 'At weekends', 'Every day'),
    },
  ],
  'Next steps': [
    { text: 'Product to push next', type: SurveyQuestionType.SINGLE_CHOICE_PRODUCT_DROPDOWN },
    { text: 'When do we come back?', type: SurveyQuestionType.DATE },
    { text: 'How well did the visit go?', type: SurveyQuestionType.RESTRICTED_NUMBER, required: true, meta: { restriction: { min: 1, max: 10 } } }, // prettier-ignore
    { text: 'Remarks', type: SurveyQuestionType.BIG_TEXT },
  ],
};
const SHORT: Record<string, Question[]> = {
  Training: [
    { text: 'How many people were trained?', type: SurveyQuestionType.NUMBER, required: true },
    { text: 'Do they want more?', type: SurveyQuestionType.CHECKBOX },
  ],
};

export interface Surveys {
  /** Answered at every visit to a store. */
  store: NewRow;
  shelfCheck: NewRow;
  training: NewRow;
}

/** The surveys of one market; only a store survey lists store types. */
export function surveys(rows: NewRows, { region, pricelist, owner }: Catalogue): Surveys {
  const survey = (title: string, sections: Record<string, Question[]>, storeTypes: number[] | null): NewRow => {
    const added = rows.add('surveys', {
      owner_id: owner,
      title,
      active: 1,
      country_id: region.country,
      sfa_store_types_ids: storeTypes,
    });
    // Number of questions in the sections already written. With six under Shelf and four under
    // Competition, it is 0, 6 and 10 when the three sections begin.
    let asked = 0;
    // The order in which the sections stand in the record sets their sort_order, which starts at
    // 1.
    for (const [place, [name, questions]] of Object.entries(sections).entries()) {
      const section = rows.add('survey_sections', { name, survey_id: added.id, sort_order: place + 1 });
      addQuestions(rows, { survey_id: added.id, survey_section_id: section.id }, questions, pricelist.id, asked);
      asked += questions.length;
    }
    return added;
  };
  // The first two share their definitions, yet each call adds question rows of its own, so the two
  // surveys have separate question ids.
  return {
    store: survey('Store standard', SHELF_CHECK, [950001, 950002, 950003, 950004, 950005]),
    shelfCheck: survey('Shelf check', SHELF_CHECK, null),
    training: survey('Product training', SHORT, null),
  };
}

/** Not every device has the sections: the order of the questions runs through the whole survey. */
function addQuestions(rows: NewRows, place: object, questions: Question[], pricelist: number, before: number): void {
  // The question added just before, to which one with afterYes points. It starts out undefined for
  // each section, so the first question of a section must not have afterYes: reading the id would
  // throw.
  let last: NewRow | undefined;
  for (const [number, { text, type, meta = {}, required, afterYes }] of questions.entries()) {
    // The new row's values are worked out before last is replaced, so conditional_id still gets
    // the id of the question before: 'Who set it up?' points to 'Is our display in place?'. The
    // first question under Competition has 6 before it and gets sort_order 7.
    last = rows.add('survey_questions', {
      ...place,
      question: text,
      question_meta: JSON.stringify(meta),
      type_id: type,
      required_id: required ? SurveyQuestionRequired.REQUIRED : SurveyQuestionRequired.NOT_REQUIRED,
      sort_order: before + number + 1,
      pricelist_id: type === SurveyQuestionType.SINGLE_CHOICE_PRODUCT_DROPDOWN ? pricelist : null,
      conditional_id: afterYes ? last!.id : null,
    });
  }
}
