import { inject, Injectable, Injector, type Type } from '@angular/core';
import { LoggerService } from '../core/logger.service';
import type { SyncableEntity } from '../database/entity';
import type { BaseRemoteModelService } from '../sync/base-remote-model.service';
import type { ServiceName } from './model-tables';

type RemoteModelService = BaseRemoteModelService<SyncableEntity>;

/** What jobs call. A service whose rows are only read has only a part of it. */
export type ModelService = Pick<RemoteModelService, 'synchronizeOneWayP'> &
  Partial<
    Pick<
      RemoteModelService,
      | 'modelStorageKey'
      | 'synchronizeP'
      | 'synchronizeFromInitialDate'
      | 'synchronizeFirst'
      | 'push'
      | 'unsentUuids'
      | 'removeRemoteDeletedLocalData'
    >
  >;

/** A table that the device derives from others has an operation of its own instead. */
interface DerivedTableService {
  initializeTable(): Promise<void>;
}

type Loaders = { [Name in ServiceName]?: () => Promise<Record<Name, Type<ModelService | DerivedTableService>>> };

/**
 * The services that exist. One that is only named so far is left out by every job, so that a new service takes part
 * as soon as it stands here.
 */
export const MODEL_SERVICES: Loaders = {
  AccountAccountGroupService: () => import('../services/accounts/account-relations.service'),
  AccountContactService: () => import('../services/contacts/account-contact.service'),
  AccountGroupService: () => import('../services/accounts/account-relations.service'),
  AccountOpportunityPhaseService: () => import('../services/opportunities/opportunity-relations.service'),
  AccountOpportunityService: () => import('../services/opportunities/opportunity-relations.service'),
  AccountOwnerDelegationService: () => import('../services/accounts/owner-delegation.service'),
  AccountProductClusterAttachmentService: () =>
    import('../services/products/account-product-cluster-attachment.service'),
  AccountProductClusterService: () => import('../services/products/product-cluster.service'),
  AccountRelationshipService: () => import('../services/accounts/account-relations.service'),
  AccountService: () => import('../services/accounts/account.service'),
  AccountStockHistoryService: () => import('../services/accounts/account-relations.service'),
  AccountStoreService: () => import('../services/accounts/account-store.service'),
  AccountTeammembersService: () => import('../services/accounts/account-relations.service'),
  AddressService: () => import('../services/accounts/address.service'),
  ApprovalService: () => import('../services/approvals/approval.service'),
  CalendarEventService: () => import('../services/visits/calendar-event.service'),
  CampaignBenefitService: () => import('../services/campaigns/campaign-relations.service'),
  CampaignProductService: () => import('../services/campaigns/campaign-relations.service'),
  CampaignService: () => import('../services/campaigns/campaign.service'),
  CampaignTargetService: () => import('../services/campaigns/campaign-relations.service'),
  CampaignVisitService: () => import('../services/campaigns/campaign-relations.service'),
  CaseService: () => import('../services/cases/case.service'),
  DirectOrderApprovalService: () => import('../services/approvals/direct-order-approval.service'),
  DirectOrderProductService: () => import('../services/orders/direct-order-product.service'),
  DirectOrderService: () => import('../services/orders/direct-order.service'),
  DistributionSurveyItemService: () => import('../services/surveys/visit-surveys.service'),
  DistributorStockService: () => import('../services/orders/distributors.service'),
  MyAccountProductClusterService: () => import('../services/products/product-cluster.service'),
  MyAccountsService: () => import('../services/accounts/my-accounts.service'),
  MyAddressesService: () => import('../services/accounts/address.service'),
  MyAssortmentPlanService: () => import('../services/accounts/assortment-plan.service'),
  MySurveyService: () => import('../services/surveys/survey.service'),
  MyUserService: () => import('../services/users/user.service'),
  MyVisitsService: () => import('../services/visits/visit.service'),
  OpportunityService: () => import('../services/opportunities/opportunity.service'),
  OwnerDelegationService: () => import('../services/accounts/owner-delegation.service'),
  PricelistService: () => import('../services/products/pricelist.service'),
  PricingRuleService: () => import('../services/products/pricing-rule.service'),
  PricingSurveyItemService: () => import('../services/surveys/visit-surveys.service'),
  ProductClusterService: () => import('../services/products/product-cluster.service'),
  ProductColorService: () => import('../services/products/product-catalogue.service'),
  ProductFilterService: () => import('../services/products/product-filter.service'),
  ProductGroupService: () => import('../services/products/product-catalogue.service'),
  ProductProductColorService: () => import('../services/products/product-catalogue.service'),
  ProductProductFilterService: () => import('../services/products/product-catalogue.service'),
  ProductProductGroupService: () => import('../services/products/product-catalogue.service'),
  ProductService: () => import('../services/products/product.service'),
  ProductStoreTypeService: () => import('../services/products/product-catalogue.service'),
  ProjectByCountryService: () => import('../services/projects/project.service'),
  ProjectService: () => import('../services/projects/project.service'),
  RelationshipTypeService: () => import('../services/accounts/account-relations.service'),
  SalesPromoContractOrderService: () => import('../services/orders/sales-promo-contracts.service'),
  SalesPromoContractService: () => import('../services/orders/sales-promo-contracts.service'),
  StandardListService: () => import('../services/system/standard-list.service'),
  StoreCalendarEventService: () => import('../services/visits/store-calendar-event.service'),
  StoreSurveyAnswerAttachmentService: () => import('../services/surveys/survey-answer-attachment.service'),
  StoreSurveyAnswerService: () => import('../services/surveys/survey-answer.service'),
  StoreSurveyQuestionService: () => import('../services/surveys/survey-question.service'),
  StoreSurveyResponseService: () => import('../services/surveys/survey-response.service'),
  StoreSurveyService: () => import('../services/surveys/store-survey.service'),
  StoreVisitService: () => import('../services/visits/store-visit.service'),
  SurveyAnswerAttachmentService: () => import('../services/surveys/survey-answer-attachment.service'),
  SurveyAnswerService: () => import('../services/surveys/survey-answer.service'),
  SurveyQuestionService: () => import('../services/surveys/survey-question.service'),
  SurveyResponseService: () => import('../services/surveys/survey-response.service'),
  SurveySectionService: () => import('../services/surveys/survey-question.service'),
  SurveyService: () => import('../services/surveys/survey.service'),
  TaskService: () => import('../services/tasks/task.service'),
  TeammemberService: () => import('../services/users/teammember.service'),
  UnitTypeService: () => import('../services/products/product-catalogue.service'),
  UserDistributorService: () => import('../services/orders/distributors.service'),
  UserService: () => import('../services/users/user.service'),
  VisitAccountService: () => import('../services/visits/visit-relations.service'),
  VisitAttachmentService: () => import('../services/visits/visit-attachment.service'),
  VisitAttendeeService: () => import('../services/visits/visit-attendee.service'),
  VisitCampaignService: () => import('../services/visits/visit-relations.service'),
  VisitInstoreProductsService: () => import('../services/visits/visit-relations.service'),
  VisitPlanService: () => import('../services/visits/visit-plan.service'),
  VisitPlanTemplateService: () => import('../services/visits/visit-plan-template.service'),
  VisitService: () => import('../services/visits/visit.service'),
  WorkdayInformationService: () => import('../services/visits/workday-information.service'),
};

@Injectable({ providedIn: 'root' })
export class ModelServices {
  private readonly injector = inject(Injector);
  private readonly logger = inject(LoggerService);

  /** Nothing when the service does not exist yet. */
  async find(name: ServiceName): Promise<Required<ModelService> | null> {
    const load = MODEL_SERVICES[name] as (() => Promise<Record<string, Type<ModelService>>>) | undefined;
    if (load) return this.injector.get((await load())[name]) as Required<ModelService>;
    void this.logger.debug('Left out: this service is not built yet.', { section: 'model', service: name });
    return null;
  }
}
