import type { ServiceName } from '../../services/model-services';
import {
  APPROVES_PLANS,
  DISTRIBUTORS,
  ORDERING,
  PLANNING,
  PLANNING_OR_ORDERING,
  PRICING_RULES,
  SALES_PROMO_CONTRACTS,
  WORKDAY,
} from './pellix-sfa';
import type { Choice, ModelGroup } from './step';

const VISITS: Choice<ServiceName> = { when: APPROVES_PLANS, then: 'VisitService', otherwise: 'MyVisitsService' };

const DISTRIBUTOR_MODELS: ModelGroup = {
  when: DISTRIBUTORS,
  models: ['UserDistributorService', 'DistributorStockService'],
};

const ORDER_MODELS: ModelGroup = {
  when: ORDERING,
  models: [
    'DirectOrderService',
    'DirectOrderProductService',
    'PricelistService',
    'ProductService',
    'ProductFilterService',
    'ProductProductFilterService',
    'ProductColorService',
    'ProductProductColorService',
    'AccountRelationshipService',
    'RelationshipTypeService',
    'ProductStoreTypeService',
    'ApprovalService',
    'DirectOrderApprovalService',
    'CampaignService',
    'CampaignProductService',
    'CampaignTargetService',
    'CampaignBenefitService',
  ],
  closing: ['VisitAccountService one-way', 'DirectOrderApprovalService one-way', 'VisitInstoreProductsService one-way'],
};

const CONTRACT_MODELS: ModelGroup = {
  when: SALES_PROMO_CONTRACTS,
  models: ['SalesPromoContractService', 'SalesPromoContractOrderService'],
};

const PRICING_MODELS: ModelGroup = {
  when: PRICING_RULES,
  models: [
    'AccountGroupService',
    'AccountAccountGroupService',
    'ProductGroupService',
    'ProductProductGroupService',
    'PricingRuleService',
  ],
};

/** The first synchronisation of the edition "Pellix SFA". */
export const PELLIX_SFA_FIRST: ModelGroup[] = [
  { when: WORKDAY, models: ['WorkdayInformationService'] },
  // Before the contacts, which are read for the accounts that are here: distributors have some, too.
  DISTRIBUTOR_MODELS,
  {
    when: PLANNING_OR_ORDERING,
    models: [
      'MyUserService',
      'MyAccountsService',
      'TeammemberService',
      'AccountTeammembersService',
      'AccountContactService',
      'MyAddressesService',
      'OwnerDelegationService',
      'AccountOwnerDelegationService',
      'MyAssortmentPlanService',
    ],
  },
  {
    when: PLANNING,
    models: [
      'CampaignService',
      'CampaignTargetService',
      'VisitPlanService',
      VISITS,
      'VisitAttendeeService',
      'ApprovalService',
      'MyAccountProductClusterService',
      'ProductClusterService',
      'MySurveyService',
      'SurveyResponseService',
      'SurveyAnswerService',
      'MyAddressesService',
      'AccountStockHistoryService',
    ],
    closing: [
      'VisitAccountService one-way',
      'AccountProductClusterAttachmentService one-way',
      'SurveyAnswerAttachmentService one-way',
    ],
  },
  // Before what is sold: an order that is begun meanwhile would cost more than its customer pays.
  PRICING_MODELS,
  ORDER_MODELS,
  CONTRACT_MODELS,
];

/** What the user can have downloaded again, by the name of the synchronisation. */
export const RESYNC_GROUPS: Partial<Record<string, ModelGroup[]>> = {
  'accounts-sync': [
    {
      when: PLANNING_OR_ORDERING,
      models: [
        'MyAccountsService',
        'TeammemberService',
        'AccountTeammembersService',
        'AccountContactService',
        'MyAddressesService',
        'OwnerDelegationService',
        'AccountOwnerDelegationService',
        'MyAssortmentPlanService',
        'UserDistributorService',
        'DistributorStockService',
      ],
    },
    { when: PRICING_RULES, models: ['AccountGroupService', 'AccountAccountGroupService'] },
    { when: PLANNING, closing: ['SurveyAnswerAttachmentService one-way'] },
  ],
  'orders-sync': [DISTRIBUTOR_MODELS, ORDER_MODELS, CONTRACT_MODELS, PRICING_MODELS],
  'visits-sync': [
    {
      when: PLANNING,
      models: [
        'CampaignService',
        'CampaignTargetService',
        'VisitPlanService',
        VISITS,
        'MyAccountsService',
        'MyAccountProductClusterService',
        'ProductClusterService',
        'VisitAttendeeService',
        'ApprovalService',
        'MySurveyService',
        'SurveyResponseService',
        'SurveyAnswerService',
        'MyAddressesService',
        'AccountStockHistoryService',
      ],
      closing: [
        'VisitAccountService one-way',
        'SurveyAnswerAttachmentService one-way',
        'AccountProductClusterAttachmentService one-way',
      ],
    },
    { when: {}, closing: ['CalendarEventService deleteEventsWithoutVisits()'] },
  ],
};
