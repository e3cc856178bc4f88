import { inject, Injectable, Injector, type Type } from '@angular/core';
import type { SyncableEntity } from '../database/entity';
import type { BaseRemoteModelService } from '../sync/base-remote-model.service';

type RemoteModelService = BaseRemoteModelService<SyncableEntity>;

/** What jobs call. A service whose rows are only read has only a part of it. */
export type ModelService = Pick<RemoteModelService, 'synchronizeOneWayP'> &
  Partial<
    Pick<
      RemoteModelService,
      | 'modelStorageKey'
      | 'filledTables'
      | 'hasRows'
      | 'synchronizeP'
      | 'synchronizeFromInitialDate'
      | 'synchronizeFirst'
      | 'push'
      | 'unsentUuids'
      | 'removeRemoteDeletedLocalData'
    >
  >;

/** Tables that the device derives from others, or that come as a file, have an operation of their own instead. */
type OwnWayService = { initializeTable(): Promise<void> } | { synchronize(): Promise<void> };

interface Registered<Name extends PropertyKey> {
  /** The table that the service fills. Several may share one. */
  table: string;
  load: () => Promise<Record<Name, Type<ModelService | OwnWayService>>>;
}

const registry = <const Services extends { [Name in keyof Services]: Registered<Name> }>(services: Services) =>
  services;

/** The services that bring records up to date, a line for each. */
// prettier-ignore
export const MODEL_SERVICES = registry({
  // Accounts and whom they belong to
  AccountAccountGroupService: { table: 'account_account_groups', load: () => import('./accounts/account-account-group.service') },
  AccountContactService: { table: 'contacts', load: () => import('./contacts/account-contact.service') },
  AccountGroupService: { table: 'account_groups', load: () => import('./accounts/account-group.service') },
  AccountOwnerDelegationService: { table: 'account_owner_delegation', load: () => import('./accounts/account-owner-delegation.service') },
  AccountRelationshipService: { table: 'account_relationships', load: () => import('./accounts/account-relationship.service') },
  AccountService: { table: 'accounts', load: () => import('./accounts/account.service') },
  AccountStockHistoryService: { table: 'account_stock_histories', load: () => import('./visits/account-stock-history.service') },
  AccountStoreService: { table: 'accounts', load: () => import('./accounts/account-store.service') },
  AccountTeammembersService: { table: 'account_teammembers', load: () => import('./accounts/account-teammembers.service') },
  AddressService: { table: 'addresses', load: () => import('./accounts/address.service') },
  MyAccountsService: { table: 'accounts', load: () => import('./accounts/my-accounts.service') },
  MyAddressesService: { table: 'addresses', load: () => import('./accounts/my-addresses.service') },
  MyUserService: { table: 'users', load: () => import('./users/my-user.service') },
  OwnerDelegationService: { table: 'owner_delegations', load: () => import('./users/owner-delegation.service') },
  RelationshipTypeService: { table: 'relationship_types', load: () => import('./accounts/relationship-type.service') },
  StandardListService: { table: 'std_list_items', load: () => import('./system/standard-list.service') },
  TeammemberService: { table: 'teammembers', load: () => import('./accounts/teammember.service') },
  UserService: { table: 'users', load: () => import('./users/user.service') },

  // Opportunities, cases, projects, tasks
  AccountOpportunityPhaseService: { table: 'account_opportunity_phases', load: () => import('./accounts/account-opportunity-phase.service') },
  AccountOpportunityService: { table: 'accounts', load: () => import('./accounts/account-opportunity.service') },
  CaseService: { table: 'cases', load: () => import('./cases/case.service') },
  CompetitorService: { table: 'competitors', load: () => import('./opportunities/competitor.service') },
  OpportunityService: { table: 'opportunities', load: () => import('./opportunities/opportunity.service') },
  ProjectByCountryService: { table: 'projects', load: () => import('./projects/project-by-country.service') },
  ProjectService: { table: 'projects', load: () => import('./projects/project.service') },
  TaskService: { table: 'tasks', load: () => import('./tasks/task.service') },

  // Orders and products
  AccountProductClusterAttachmentService: { table: 'attachments', load: () => import('./accounts/account-product-cluster-attachment.service') },
  AccountProductClusterService: { table: 'account_product_cluster', load: () => import('./accounts/account-product-cluster.service') },
  DirectOrderApprovalService: { table: 'approvals', load: () => import('./approvals/direct-order-approval.service') },
  DirectOrderProductService: { table: 'direct_order_products', load: () => import('./orders/direct-order-product.service') },
  DirectOrderService: { table: 'direct_orders', load: () => import('./orders/direct-order.service') },
  DistributorStockService: { table: 'distributor_stocks', load: () => import('./orders/distributor-stock.service') },
  MyAccountProductClusterService: { table: 'account_product_cluster', load: () => import('./accounts/my-account-product-cluster.service') },
  MyAssortmentPlanService: { table: 'assortment_plans', load: () => import('./accounts/my-assortment-plan.service') },
  PricelistService: { table: 'pricelists', load: () => import('./products/pricelist.service') },
  PricingRuleService: { table: 'pricing_rules', load: () => import('./products/pricing-rule.service') },
  ProductClusterService: { table: 'product_clusters', load: () => import('./products/product-cluster.service') },
  ProductColorService: { table: 'product_colors', load: () => import('./products/product-color.service') },
  ProductFilterService: { table: 'product_filters', load: () => import('./products/product-filter.service') },
  ProductGroupService: { table: 'product_groups', load: () => import('./products/product-group.service') },
  ProductProductColorService: { table: 'product_product_colors', load: () => import('./products/product-product-color.service') },
  ProductProductFilterService: { table: 'product_product_filters', load: () => import('./products/product-product-filter.service') },
  ProductProductGroupService: { table: 'product_product_groups', load: () => import('./products/product-product-group.service') },
  ProductService: { table: 'products', load: () => import('./products/product.service') },
  ProductStoreTypeService: { table: 'product_store_types', load: () => import('./products/product-store-type.service') },
  SalesPromoContractOrderService: { table: 'sales_promo_contract_orders', load: () => import('./orders/sales-promo-contract-order.service') },
  SalesPromoContractService: { table: 'sales_promo_contracts', load: () => import('./orders/sales-promo-contract.service') },
  UnitTypeService: { table: 'unit_types', load: () => import('./products/unit-type.service') },
  UserDistributorService: { table: 'user_distributors', load: () => import('./users/user-distributor.service') },

  // Campaigns, visits and their plans
  ApprovalService: { table: 'approvals', load: () => import('./approvals/approval.service') },
  CalendarEventService: { table: 'calendar_events', load: () => import('./visits/calendar-event.service') },
  CampaignBenefitService: { table: 'campaign_benefits', load: () => import('./campaigns/campaign-benefit.service') },
  CampaignProductService: { table: 'campaign_products', load: () => import('./campaigns/campaign-product.service') },
  CampaignService: { table: 'campaigns', load: () => import('./campaigns/campaign.service') },
  CampaignTargetService: { table: 'campaign_targets', load: () => import('./campaigns/campaign-target.service') },
  CampaignVisitService: { table: 'campaign_visits', load: () => import('./campaigns/campaign-visit.service') },
  MyVisitsService: { table: 'visits', load: () => import('./visits/my-visits.service') },
  StoreCalendarEventService: { table: 'calendar_events', load: () => import('./visits/store-calendar-event.service') },
  StoreVisitService: { table: 'visits', load: () => import('./visits/store-visit.service') },
  VisitAccountService: { table: 'accounts', load: () => import('./accounts/visit-account.service') },
  VisitedStoreService: { table: 'accounts', load: () => import('./accounts/visited-store.service') },
  VisitAttachmentService: { table: 'attachments', load: () => import('./visits/visit-attachment.service') },
  VisitAttendeeService: { table: 'attendees', load: () => import('./visits/visit-attendee.service') },
  VisitCampaignService: { table: 'visit_campaigns', load: () => import('./visits/visit-campaign.service') },
  VisitInstoreProductsService: { table: 'products', load: () => import('./products/visit-instore-products.service') },
  VisitPlanService: { table: 'visit_plans', load: () => import('./visits/visit-plan.service') },
  VisitPlanTemplateService: { table: 'visit_plan_templates', load: () => import('./visits/visit-plan-template.service') },
  VisitService: { table: 'visits', load: () => import('./visits/visit.service') },
  WorkdayInformationService: { table: 'workday_information', load: () => import('./visits/workday-information.service') },

  // Surveys
  DistributionSurveyItemService: { table: 'distribution_survey_items', load: () => import('./visits/distribution-survey-item.service') },
  MySurveyService: { table: 'surveys', load: () => import('./surveys/my-survey.service') },
  PricingSurveyItemService: { table: 'pricing_survey_items', load: () => import('./visits/pricing-survey-item.service') },
  StoreSurveyAnswerAttachmentService: { table: 'attachments', load: () => import('./surveys/store-survey-answer-attachment.service') },
  StoreSurveyAnswerService: { table: 'survey_answers', load: () => import('./surveys/store-survey-answer.service') },
  StoreSurveyQuestionService: { table: 'survey_questions', load: () => import('./surveys/store-survey-question.service') },
  StoreSurveyResponseService: { table: 'survey_responses', load: () => import('./surveys/store-survey-response.service') },
  StoreSurveyService: { table: 'surveys', load: () => import('./surveys/store-survey.service') },
  SurveyAnswerAttachmentService: { table: 'attachments', load: () => import('./surveys/survey-answer-attachment.service') },
  SurveyAnswerService: { table: 'survey_answers', load: () => import('./surveys/survey-answer.service') },
  SurveyQuestionService: { table: 'survey_questions', load: () => import('./surveys/survey-question.service') },
  SurveyResponseService: { table: 'survey_responses', load: () => import('./surveys/survey-response.service') },
  SurveySectionService: { table: 'survey_sections', load: () => import('./surveys/survey-section.service') },
  SurveyService: { table: 'surveys', load: () => import('./surveys/survey.service') },

  // Files of all kinds
  AttachmentService: { table: 'attachments', load: () => import('../sync/attachments/attachment.service') },

  // Specifications and documents
  DocumentFoldersService: { table: 'document_folders', load: () => import('./documents/document-folders.service') },
  DocumentsService: { table: 'documents', load: () => import('./documents/documents.service') },
  // The first of the catalogue's tables, which it fills together.
  ProductCatalogService: { table: 'painting_systems', load: () => import('./specifications/product-catalog.service') },
  SpecificationBuildingPartService: { table: 'specification_building_part', load: () => import('./specifications/specification-building-part.service') },
  SpecificationCustomerLogoService: { table: 'attachments', load: () => import('./specifications/specification-customer-logo.service') },
  SpecificationNen2767ScoreService: { table: 'specification_nen2767_scores', load: () => import('./specifications/specification-nen2767-score.service') },
  SpecificationNenScoreCardService: { table: 'specification_nen_score_cards', load: () => import('./specifications/specification-nen-score-card.service') },
  SpecificationPhotoService: { table: 'attachments', load: () => import('./specifications/specification-photo.service') },
  SpecificationReportService: { table: 'attachments', load: () => import('./specifications/specification-report.service') },
  SpecificationSectionService: { table: 'specification_section', load: () => import('./specifications/specification-section.service') },
  SpecificationService: { table: 'specifications', load: () => import('./specifications/specification.service') },
  SpecificationSurfaceFilterService: { table: 'specification_surface_filters', load: () => import('./specifications/specification-surface-filter.service') },
  SpecificationSurfacePhotoService: { table: 'attachments', load: () => import('./specifications/specification-surface-photo.service') },
  SpecificationSurfacePreTreatmentService: { table: 'specification_surface_pre_treatment', load: () => import('./specifications/specification-surface-pre-treatment.service') },
  SpecificationSurfaceService: { table: 'specification_surfaces', load: () => import('./specifications/specification-surface.service') },
  UserPaintingSystemService: { table: 'user_painting_system', load: () => import('./specifications/user-painting-system.service') },
  UserPreTreatmentService: { table: 'user_pre_treatment', load: () => import('./specifications/user-pre-treatment.service') },
  UserSectionService: { table: 'user_section', load: () => import('./specifications/user-section.service') },
});

export type ServiceName = keyof typeof MODEL_SERVICES;

@Injectable({ providedIn: 'root' })
export class ModelServices {
  private readonly injector = inject(Injector);

  async find(name: ServiceName): Promise<Required<ModelService>> {
    const { load } = MODEL_SERVICES[name] as unknown as Registered<ServiceName>;
    return this.injector.get((await load())[name]) as Required<ModelService>;
  }
}
