import type { Signal } from '@angular/core';
import type { Opportunity } from '../../../database/entities/opportunities/opportunity';
import type { StandardListName } from '../../../services/system/standard-list-names';
import { Permission } from '../../../session/permission';
import { AccountSelectListModal } from '../../../shared/pickers/account-select-list-modal.component';
import { standardListFields, type RecordCard, type RecordField } from '../../../shared/pages/record-field';
import { joinedAccountName, written } from '../../../shared/pages/record-texts';
import type { Choice } from '../../../shared/ui/choice-dialog.component';
import { CompetitorSelectListModal } from './competitor-select-list.modal';
import { belongingTo } from './product-categories';
import { ProjectSelectListModal } from './project-select-list.modal';

type Field = RecordField<Opportunity>;

const field = (label: string, name: Field['name'], more: Partial<Field> = {}): Field => ({
  label: `opportunities.form.${label}`,
  name,
  ...more,
});

/** Small deals are not classified by product. */
const isSmall = ({ estimated_yearly_value }: Opportunity) => (estimated_yearly_value ?? 0) <= 10_000;

const product = (label: string, name: Field['name'], list: StandardListName, more: Partial<Field> = {}): Field =>
  field(label, name, { list, locked: isSmall, ...more });

/** What a calculation gives, without the noise of binary fractions. It gives nothing while a number is wrong. */
const exact = (value: number) => (Number.isNaN(value) ? '' : String(Number(value.toPrecision(12))));

/** What the cards show beside the record. */
interface Shown {
  types: Signal<Choice[]>;
  classifications: Signal<Choice[]>;
  /** The names of the competitors. */
  competitors: Signal<string>;
}

/** The fields of an opportunity. */
// prettier-ignore
export const opportunityCards = ({ types, classifications, competitors }: Shown): RecordCard<Opportunity>[] => [
  {
    fields: [
      field('type', 'type_id', { choices: types }),
      field('plannedClosingDate', 'planned_closing_date', { kind: 'day' }),
      field('opportunityClassification', 'opportunity_classification_id', { choices: classifications }),
      field('competitorsBrand', 'competitors_ids', { text: competitors, locked: true }),
      field('pipelinePhase', 'pipeline_phase', { locked: true }),
    ],
  },
  {
    title: 'opportunities.summaryInformation',
    fields: [
      field('name', 'name'),
      field('account', 'account_name', {
        column: 'account_id',
        pick: (pickers) => pickers.open(AccountSelectListModal),
        text: joinedAccountName('account'),
      }),
      field('project', 'project_name', {
        pick: async (pickers) => {
          const project = await pickers.open(ProjectSelectListModal);
          return project && { project_id: project.id, project_name: project.name };
        },
      }),
      field('competitorBrand', 'competitor_name', {
        pick: async (pickers) => {
          const competitor = await pickers.open(CompetitorSelectListModal);
          return competitor && { competitor_brand_id: competitor.id, competitor_name: competitor.name };
        },
      }),
      field('phase', 'phase_value', { locked: true }),
      field('marketSegmentLevel1', 'market_segment_level_1_value', { list: 'SelectionOpportunityMarketSegmentLevel1' }),
      field('description', 'description', { kind: 'long' }),
    ],
  },
  {
    title: 'opportunities.financial',
    fields: [
      field('currency', 'currency_value', { list: 'SelectionCurrencies' }),
      field('estimatedYearlyValue', 'estimated_yearly_value', {
        kind: 'number',
        shown: (opportunity, isEditing) => !isEditing || !opportunity.is_classification_temporary,
      }),
      field('estimatedYearlyVolume', 'estimated_yearly_volume', { kind: 'number' }),
      field('technicalProbabilityPercentage', 'technical_probability_percentage', { kind: 'number' }),
      field('commercialProbability', 'commercial_probability_percentage', { kind: 'number' }),
      field('probabilityPercentage', 'probability_percentage_calc', {
        locked: true,
        text: ({ probability_percentage_calc }) => exact(probability_percentage_calc),
      }),
      field('probabilityAdjustedYearlyValue', 'probability_adjusted_yearly_value_calc', {
        locked: true,
        text: ({ probability_adjusted_yearly_value_calc }) => exact(probability_adjusted_yearly_value_calc),
      }),
    ],
  },
  {
    title: 'opportunities.salesForecast',
    permission: Permission.SHOW_SALES_FORECAST_ON_OPPORTUNITY_DETAIL_PAGE_QUORVANE_APP,
    fields: [
      field('year1', 'year_1_percentage', { kind: 'number' }),
      field('year2', 'year_2_percentage', { kind: 'number' }),
      field('year3', 'year_3_percentage', { kind: 'number' }),
      field('year4', 'year_4_percentage', { kind: 'number' }),
      field('year5', 'year_5_percentage', { kind: 'number' }),
    ],
  },
  {
    title: 'opportunities.IBP',
    fields: [
      field('IBPDemandPlan', 'ibp_demand_plan_value', { list: 'SelectionOpportunityIBPDemandPlan' }),
      product('subBUOwner', 'sub_bu_owner_value', 'SelectionOpportunitySubBuOwner', {
        also: () => ({ ...standardListFields('product_category'), ...standardListFields('product_sub_category') }),
      }),
      product('productCategory', 'product_category_value', 'SelectionOpportunityProductCategory', {
        locked: (opportunity) => isSmall(opportunity) || !opportunity.sub_bu_owner_id,
        only: ({ sub_bu_owner_id }) => belongingTo(sub_bu_owner_id),
        also: () => standardListFields('product_sub_category'),
      }),
      product('productSubCategory', 'product_sub_category_value', 'SelectionOpportunityProductSubCategory', {
        locked: (opportunity) => isSmall(opportunity) || !opportunity.product_category_id,
        only: ({ product_category_id }) => belongingTo(product_category_id),
      }),
      product('function', 'function_value', 'SelectionOpportunityFunction'),
      product('chemistry', 'chemistry_value', 'SelectionOpportunityChemistry'),
      product('solventTechnology', 'solvent_technology_value', 'SelectionOpportunitySolventTechnology'),
      product('curingTechnology', 'curing_technology_value', 'SelectionOpportunityCuringTechnology'),
    ],
  },
  {
    title: 'opportunities.otherDetails',
    fields: [
      field('closeReason', 'close_reason', { locked: true, shown: ({ is_closed }) => is_closed }),
      field('specificationApproved', 'specification_approved', { kind: 'flag' }),
      field('secured', 'secured', { kind: 'flag' }),
    ],
  },
  {
    title: 'opportunities.systemInformation',
    shown: (_, isEditing) => !isEditing,
    fields: [
      {
        label: 'common.createdBy',
        name: 'created_at',
        onlyShown: true,
        text: ({ created_by_fullname, created_at }) => written(created_by_fullname || 'N/A', created_at),
      },
      {
        label: 'common.modifiedBy',
        name: 'updated_at',
        onlyShown: true,
        text: ({ modified_by_fullname, created_by_fullname, updated_at }) =>
          written(modified_by_fullname || created_by_fullname || 'N/A', updated_at),
      },
      field('status', 'status_value', { onlyShown: true }),
      {
        label: 'common.owner',
        name: 'owner_fullname',
        onlyShown: true,
        empty: 'common.na',
      },
      field('dealVelocity', 'deal_velocity', { onlyShown: true }),
      field('legacySystem', 'legacy_system_id', { onlyShown: true }),
    ],
  },
  {
    title: 'opportunities.opportunityAdministration',
    fields: [
      field('originatingLead', 'originating_lead_name', {
        pick: async (pickers) => {
          const account = await pickers.open(AccountSelectListModal);
          return account && { originating_lead_id: account.account_id, originating_lead_name: account.account_name };
        },
        text: joinedAccountName('originating_lead'),
      }),
    ],
  },
];
