import { inject, Injectable } from '@angular/core';
import { AppName, AppStateService } from '../../core/app-state.service';
import { DateTimeHelper } from '../../core/date-time-helper';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import { Product } from '../../database/entities/products/product';
import { SurveyQuestionType } from '../../database/entities/surveys/survey-question';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { PRICELISTS } from './product.service';

const listedIn = (column: string) =>
  `SELECT CAST(value AS integer) FROM campaigns, json_each(iif(json_valid(${column}), ${column}, '[]'))`;
const OF_ORDERS = '(SELECT campaign_id FROM direct_orders WHERE deleted_at IS NULL)';

const COUNTED = `${listedIn('stock_history_products_ids_stringfied')} WHERE campaigns.deleted_at IS NULL AND end_date >= CURRENT_DATE`;

/** What orders and their promotions name, what was answered and counted in stores, and what campaigns still want counted. */
const NAMED = [
  'SELECT product_id AS id FROM direct_order_products WHERE deleted_at IS NULL',
  `${listedIn('products_ids_stringfied')} WHERE campaigns.id IN ${OF_ORDERS}`,
  `SELECT product_id FROM campaign_benefits WHERE campaign_id IN ${OF_ORDERS}`,
  'SELECT CAST(answer AS integer) FROM survey_answers WHERE deleted_at IS NULL AND survey_question_id IN ' +
    `(SELECT id FROM survey_questions WHERE type_id = ${SurveyQuestionType.SINGLE_CHOICE_PRODUCT_DROPDOWN})`,
  ...['distribution_survey_items', 'pricing_survey_items'].map(
    (items) => `SELECT product_id FROM ${items} WHERE deleted_at IS NULL`,
  ),
  COUNTED,
].join(' UNION ');
const MISSING = `SELECT id FROM (${NAMED}) WHERE id > 0 AND id NOT IN (SELECT id FROM products WHERE id IS NOT NULL)`;

const ON_DRAFTS =
  'SELECT line.product_id FROM direct_order_products AS line JOIN direct_orders AS draft ON draft.uuid = line.direct_order_uuid ' +
  `WHERE line.deleted_at IS NULL AND draft.deleted_at IS NULL AND draft.approval_status_id = ${ApprovalStatus.OPEN}`;
/** Products of old price lists and of colleagues abroad: the catalogue does not tell when they are no longer sold. */
const IN_USE =
  `SELECT id FROM products WHERE (deleted_at IS NOT NULL OR pricelist_id NOT IN (${PRICELISTS})) ` +
  `AND id IN (${ON_DRAFTS} UNION ${COUNTED})`;

/** The products as records name them, sold today or not. Reads those that are missing, since the catalogue leaves out what is over. */
@Injectable({ providedIn: 'root' })
export class VisitInstoreProductsService extends BaseRemoteModelService<Product> {
  private readonly appState = inject(AppStateService);

  readonly modelType = Product;
  readonly tableAlias = 'product';
  readonly modelApiPath = 'products';
  readonly modelStorageKey = 'visit-instore-products';

  protected override parents(): ParentRows {
    // Only there is anything held back or left out for what has ended.
    if (this.appState.state.appInfo?.name !== AppName.SFA) return { field: 'id', ids: MISSING };
    return { field: 'id', ids: `${MISSING} UNION ${IN_USE}`, values: [DateTimeHelper.utcSqlDateString()] };
  }

  /** However old they are. */
  protected override window(): undefined {
    return undefined;
  }

  /** What the catalogue did not bring is not sold to this user's customers, such as that of a colleague abroad. */
  protected override readsNames(): boolean {
    return true;
  }
}
