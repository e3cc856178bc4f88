import type { Type } from '@angular/core';
import type { ServiceName } from '../services/model-services';
import type { RecordSender } from './record-sender';

type LoadCascade = () => Promise<Type<RecordSender>>;

/**
 * What sends a record of each table: its service, where `push` of that is enough, or a cascade. Changes that were left
 * without a job get one in the order of this list, so a table stands before those whose rows belong to it.
 */
export const SINGLE_ENTITY_SYNC_HANDLERS: Record<string, ServiceName | LoadCascade | undefined> = {
  // With its visits and its approval.
  visit_plans: () => import('./visit-plan-cascade.service').then((file) => file.VisitPlanCascade),
  visit_plan_templates: 'VisitPlanTemplateService',
  // With its calendar event and its attendees.
  visits: () => import('./visit-cascade.service').then((file) => file.VisitCascade),
  // With its answers.
  survey_responses: () => import('./survey-cascades.service').then((file) => file.SurveyResponseCascade),
  // With its photos.
  survey_answers: () => import('./survey-cascades.service').then((file) => file.SurveyAnswerCascade),
  addresses: 'AddressService',
  contacts: 'AccountContactService',
  // With its approval.
  specifications: () => import('./specification-cascades.service').then((file) => file.SpecificationCascade),
  // With the score of its base.
  specification_building_part: () =>
    import('./specification-cascades.service').then((file) => file.BuildingPartCascade),
  // With its cards.
  specification_nen2767_scores: () => import('./specification-cascades.service').then((file) => file.NenScoreCascade),
  specification_nen_score_cards: 'SpecificationNenScoreCardService',
  specification_section: 'SpecificationSectionService',
  // With its filters and pre-treatments.
  specification_surfaces: () => import('./specification-cascades.service').then((file) => file.SurfaceCascade),
  specification_surface_pre_treatment: 'SpecificationSurfacePreTreatmentService',
  user_section: 'UserSectionService',
  user_painting_system: 'UserPaintingSystemService',
  user_pre_treatment: 'UserPreTreatmentService',
  attendees: 'VisitAttendeeService',
  calendar_events: 'CalendarEventService',
  // With the plan, where the decision came too late.
  approvals: () => import('./approval-cascade.service').then((file) => file.ApprovalCascade),
  // With its lines, its contract and its approval.
  direct_orders: () => import('./direct-order-cascade.service').then((file) => file.DirectOrderCascade),
  direct_order_products: 'DirectOrderProductService',
  sales_promo_contracts: 'SalesPromoContractService',
  sales_promo_contract_orders: 'SalesPromoContractOrderService',
  account_product_cluster: 'AccountProductClusterService',
  specification_surface_filters: 'SpecificationSurfaceFilterService',
  account_stock_histories: 'AccountStockHistoryService',
  workday_information: 'WorkdayInformationService',
  account_opportunity_phases: 'AccountOpportunityPhaseService',
  assortment_plans: 'MyAssortmentPlanService',
  cases: 'CaseService',
  opportunities: 'OpportunityService',
  tasks: 'TaskService',
  // Through the service of its type.
  attachments: () => import('./attachment-sender.service').then((file) => file.AttachmentSender),
};

/**
 * Tables whose changes leave together with the record that they belong to. Where such a change was left without a job,
 * that record gets one, and not the row itself.
 */
export const SENT_WITH_PARENT = [
  'attendees',
  'calendar_events',
  'direct_order_products',
  'specification_nen_score_cards',
  'specification_surface_filters',
  'specification_surface_pre_treatment',
  'survey_answers',
];
