/*
 * Seeds what came out of visits that already exist: survey answers, store counts and the
 * representative's working days. Survey responses and store checks look only at completed visits
 * and take the last few of the list they are given, so the caller decides by its order which ones
 * are the latest. The questions must be in their table before responses are added, as they are
 * looked up there by survey. Working days depend on the calendar alone and need no visits.
 */
import { SurveyQuestionType } from '../../src/database/entities/surveys/survey-question';
import { VisitStatus } from '../../src/database/entities/visits/visit';
import { modelType } from '../../src/services/system/model-type';
import type { NewRow } from './accounts';
import type { Catalogue } from './catalogue';
import type { NewRows } from './new-rows';

const completed = (visits: NewRow[]) => visits.filter((visit) => visit['status_id'] === VisitStatus.COMPLETED);

/**
 * One fixed answer for each type of question. Types without an entry, such as attachments, dates
 * and currency, stay unanswered.
 */
const ANSWERS: Partial<Record<SurveyQuestionType, unknown>> = {
  [SurveyQuestionType.TEXT]: 'The store manager',
  [SurveyQuestionType.BIG_TEXT]: 'All in order.',
  [SurveyQuestionType.NUMBER]: '8',
  [SurveyQuestionType.QUANTITY]: '120',
  [SurveyQuestionType.CHECKBOX]: 'true',
  [SurveyQuestionType.SINGLE_CHOICE_DROPDOWN]: 'Farbwerk',
  [SurveyQuestionType.MULTIPLE_CHOICE_DROPDOWN]: ['option_1', 'option_3'],
  [SurveyQuestionType.PERCENTAGE]: '35',
  [SurveyQuestionType.RADIO]: 'At weekends',
  [SurveyQuestionType.RESTRICTED_NUMBER]: '7',
};

/** The survey of the last visits, answered; the newest response is still open. */
export function responses(rows: NewRows, survey: NewRow, visits: NewRow[], campaign?: NewRow): void {
  const questions = rows.tables['survey_questions'].filter((question) => question['survey_id'] === survey.id);
  // Takes the last eight and turns them round, so place 0 is the last visit in the list.
  for (const [place, visit] of completed(visits).slice(-8).reverse().entries()) {
    const shared = { owner_id: visit['owner_id'], created_at: visit['updated_at'], updated_at: visit['updated_at'] };
    const response = rows.add('survey_responses', {
      ...shared,
      survey_id: survey.id,
      complete: place === 0 ? 0 : 1,
      respondable_id: visit.id,
      respondable_type: modelType('Visit'),
      campaign_id: campaign?.id ?? 0,
    });
    // The open response stops after three questions, the others run through all of them. For the
    // shelf questions the third is a photo, which has no answer here, so the open response ends up
    // with two answers.
    for (const question of questions.slice(0, place === 0 ? 3 : undefined)) {
      const answer = ANSWERS[question['type_id'] as SurveyQuestionType];
      // Skips the question without adding a row, so a complete response can hold fewer answers
      // than the survey has questions.
      if (answer === undefined) continue;
      rows.add('survey_answers', {
        ...shared,
        survey_response_id: response.id,
        survey_response_uuid: response.uuid,
        survey_question_id: question.id,
        answer,
      });
    }
  }
}

/** What was counted in the stores at the last visits: stocks, clusters, products on the shelf and their prices. */
export function storeChecks(rows: NewRows, { products, region }: Catalogue, visits: NewRow[], campaign: NewRow): void {
  for (const visit of completed(visits).slice(-10)) {
    // The check-in time is filled for visits that took place, which is why the others are filtered
    // out first.
    const { owner_id, account_id, id: visit_id, uuid: visit_uuid, checkin_datetime: time } = visit;
    const day = String(time).slice(0, 10);
    for (const product of products.slice(0, 5)) {
      rows.add('account_stock_histories', {
        owner_id,
        account_id,
        visit_uuid,
        campaign_id: campaign.id,
        product_id: product.id,
        display_name: product['name'],
        product_price: product['listprice'],
        stock_date: day,
        stock_level: rows.random.between(0, 60),
      });
    }
    for (const product_cluster_id of [12, 2, 10, 11, 6]) {
      // Rewrites "YYYY-MM-DD HH:mm:ss" as an ISO time with milliseconds and the UTC mark.
      const checked_at = `${String(time).replace(' ', 'T')}.000Z`;
      const is_available = rows.random.between(0, 1);
      rows.add('account_product_cluster', {
        owner_id,
        account_id,
        visit_id,
        product_cluster_id,
        checked_at,
        is_available,
      });
    }
    // Shared by both surveys of the visit. The price list is that of the first product, so the
    // catalogue must have at least one.
    const taken = { owner_id, visit_id, taken_datetime: time, status_is: 1, pricelist_id: products[0]['pricelist_id'] };
    const shelf = rows.add('distribution_surveys', { ...taken, desription: 'Products on the shelf' });
    const prices = rows.add('pricing_surveys', { ...taken, desription: 'Prices in the store' });
    // The fourth to sixth product; the fourth and fifth also got a stock level above.
    for (const { id: product_id, listprice } of products.slice(3, 6)) {
      const quantity = rows.random.between(1, 30);
      rows.add('distribution_survey_items', { distribution_survey_id: shelf.id, product_id, quantity });
      // The store asks 30 percent more than the list price, rounded to a whole number: 1000
      // becomes 1300.
      rows.add('pricing_survey_items', {
        pricing_survey_id: prices.id,
        product_id,
        price_in_store: Math.round((listprice as number) * 1.3),
        price_in_store_currency_id: region.currency,
      });
    }
  }
}

/** The working days of last week and this one, up to yesterday. */
export function workdays(rows: NewRows, owner_id: number): void {
  const today = rows.time.day(0);
  // Today is left out because its row would already have an end time. On a Monday only last week's
  // days remain.
  const days = [-1, 0].flatMap((week) => rows.time.week(week).workdays).filter((day) => day < today);
  let mileage = 48_200;
  for (const day of days) {
    // Each day starts with the reading at which the day before ended: after 100 on the first day,
    // the second starts at 48300.
    const start_mileage = mileage;
    mileage += rows.random.between(40, 180);
    rows.add('workday_information', {
      owner_id,
      created_at: `${day} 08:05:00`,
      updated_at: `${day} 17:10:00`,
      start_datetime: `${day} 08:00:00`,
      start_mileage,
      start_notes: '',
      end_datetime: `${day} 17:00:00`,
      end_mileage: mileage,
      end_notes: '',
    });
  }
}
