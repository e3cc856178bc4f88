/*
 * Defines the opportunity table and an entity that derives figures and states from its columns.
 * The overall probability is computed from the technical and commercial ones at each read, and the
 * adjusted yearly value from that result, so both follow the columns at once. Values assigned to
 * these figures go to separate properties and do not change what the getters return. Competitor
 * ids pass between a list and one JSON text column, while `merging` names the columns that belong
 * together.
 */
import { integer, real, text } from 'drizzle-orm/sqlite-core';
import { readJson } from '../../../core/read-json';
import { entity, jsonText, syncableTable } from '../../entity';
import type { MergeRules } from '../../merge-rules';

export enum OpportunityStatus {
  OPEN = 7230001,
  CLOSED_AS_WON = 7230002,
  CLOSED_AS_LOST = 7230003,
}

export enum OpportunityClassification {
  CONTINUOUS = 7240001,
  TEMPORARY_CONTRACT_PROJECT = 7240002,
}

export enum OpportunityType {
  OPPORTUNITY = 7220001,
  RISK = 7220002,
}

export const opportunities = syncableTable(
  'opportunities',
  {
    account_id: integer(),
    project_id: integer(),
    name: text(),
    type_id: integer(),
    phase_id: integer(),
    planned_closing_date: text(),
    opportunity_classification_id: integer(),
    currency_id: integer(),
    technical_probability_percentage: integer(),
    estimated_yearly_value: integer(),
    estimated_yearly_volume: integer(),
    est_total_volume_liters: real(),
    est_total_volume_us_gallons: real(),
    market_segment_level_1_id: integer(),
    opportunity_category: integer(),
    volume_unit_id: integer(),
    commercial_probability_percentage: integer(),
    description: text(),
    competitor_brand_id: integer(),
    planned_start_gain_commitment: text(),
    planned_start_implement: text(),
    planned_start_analyze_needs: text(),
    planned_start_deliver_business_proposal: text(),
    start_analyze_needs: text(),
    start_gain_commitment: text(),
    start_implement: text(),
    start_deliver_business_proposal: text(),
    price_list_id: integer(),
    pipeline_phase: text(),
    sales_method_id: integer(),
    year_1_percentage: integer(),
    year_2_percentage: integer(),
    year_3_percentage: integer(),
    year_4_percentage: integer(),
    year_5_percentage: integer(),
    ibp_demand_plan_id: integer(),
    close_reason_id: integer(),
    close_reason: text(),
    specification_approved: integer().notNull().default(0),
    secured: integer().notNull().default(0),
    status_id: integer(),
    smu: text(),
    deal_velocity: integer(),
    originating_lead_id: integer(),
    primary_nrv_brand_id: integer(),
    duration: integer(),
    competitors_ids: jsonText(),
    sub_bu_owner_id: integer(),
    product_category_id: integer(),
    product_sub_category_id: integer(),
    function_id: integer(),
    chemistry_id: integer(),
    solvent_technology_id: integer(),
    curing_technology_id: integer(),
    legacy_system_id: integer(),
    lost_to_competitor_id: integer(),
  },
  ['name'],
);

/** A sales opportunity, or a risk, of an account. */
export class Opportunity extends entity(opportunities) {
  /**
   * A close reason means something only beside the phase and status it was given for, so these
   * columns form one group. Mixed from two versions, an open opportunity could carry the reason
   * for a loss.
   */
  static readonly merging: MergeRules = {
    together: [
      {
        choice: ['phase_id', 'status_id'],
        columns: ['close_reason_id', 'close_reason', 'lost_to_competitor_id', 'commercial_probability_percentage'],
      },
      // Each offers only what belongs to the one before.
      { choice: ['sub_bu_owner_id', 'product_category_id', 'product_sub_category_id'], columns: [] },
    ],
  };

  /**
   * This and the next property take what the two `_calc` setters receive. Neither is a column, and
   * the getters do not read them.
   */
  declare probability_percentage?: number | null;
  declare probability_adjusted_yearly_value?: number | null;
  declare account_name?: string | null;
  declare project_name?: string | null;
  declare competitor_name?: string | null;
  declare originating_lead_name?: string | null;
  declare phase_value?: string | null;
  declare status_value?: string | null;
  declare sales_method_value?: string | null;
  declare market_segment_level_1_value?: string | null;
  declare currency_value?: string | null;
  declare ibp_demand_plan_value?: string | null;
  declare sub_bu_owner_value?: string | null;
  declare product_category_value?: string | null;
  declare product_sub_category_value?: string | null;
  declare function_value?: string | null;
  declare chemistry_value?: string | null;
  declare solvent_technology_value?: string | null;
  declare curing_technology_value?: string | null;
  declare owner_fullname?: string | null;
  declare created_by_fullname?: string | null;
  declare modified_by_fullname?: string | null;

  /**
   * A percentage of a percentage: 50 and 80 give 50 * 80 / 100 = 40. Null counts as 0, so one
   * missing probability makes the result 0. Nothing is rounded, though both columns are integers.
   */
  get overall_probability_calc(): number {
    return ((this.technical_probability_percentage ?? 0) * (this.commercial_probability_percentage ?? 0)) / 100;
  }

  get probability_percentage_calc(): number {
    return this.overall_probability_calc;
  }

  /**
   * Without a setter, assigning to this name would throw, because modules run in strict mode and a
   * property with only a getter cannot be written.
   */
  set probability_percentage_calc(value: number | null) {
    this.probability_percentage = value;
  }

  /**
   * Weighs the yearly value by the overall probability: 1000 at 40 % gives 1000 * 40 / 100 = 400.
   * A missing yearly value gives 0.
   */
  get probability_adjusted_yearly_value_calc(): number {
    return ((this.estimated_yearly_value ?? 0) * this.overall_probability_calc) / 100;
  }

  set probability_adjusted_yearly_value_calc(value: number | null) {
    this.probability_adjusted_yearly_value = value;
  }

  /**
   * A null status counts as not closed.
   */
  get is_closed(): boolean {
    return this.status_id === OpportunityStatus.CLOSED_AS_WON || this.status_id === OpportunityStatus.CLOSED_AS_LOST;
  }

  /**
   * Without a classification both this and `is_classification_continuous` are false, so test for
   * the one that is meant instead of negating the other.
   */
  get is_classification_temporary(): boolean {
    return this.opportunity_classification_id === OpportunityClassification.TEMPORARY_CONTRACT_PROJECT;
  }

  get is_classification_continuous(): boolean {
    return this.opportunity_classification_id === OpportunityClassification.CONTINUOUS;
  }

  /** Ids of the competitors. A list from the back end may hold them as texts. */
  get competitors(): number[] {
    // Read as `unknown`, since the text may hold JSON of another shape; whatever is no list gives
    // []. Each read builds a new array, so pushing to it changes nothing in the column: assign a
    // whole list instead.
    const ids = readJson<unknown>(this.competitors_ids);
    return Array.isArray(ids) ? ids.map((id) => (typeof id === 'string' ? parseInt(id, 10) : id)) : [];
  }

  /**
   * Null stays null, while an empty list is truthy and becomes '[]'; both read back as []. Ids
   * given as texts are stored as texts and become numbers only when read.
   */
  set competitors(ids: (number | string)[] | null) {
    this.competitors_ids = ids && JSON.stringify(ids);
  }
}
