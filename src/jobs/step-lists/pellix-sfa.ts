import { Permission } from '../../session/permission';
import type { Condition, StepGroup } from './step';

const {
  CREATE_TELE_SALES_ORDER_PELLIX_SFA_APP,
  ENFORCES_THE_USER_TO_ENTER_WORKDAY_INFORMATION_PELLIX_SFA_APP,
  ORDER_USE_PRICING_RULES_PELLIX_SFA_APP,
  ORDERING_PELLIX_SFA_APP,
  SHOW_DISTRIBUTOR_ON_ORDER_DETAIL_HEADER_PELLIX_SFA_APP,
  VISIT_PLAN_APPROVAL_PELLIX_SFA_APP,
  VISIT_PLANNING_MANAGEMENT_PELLIX_SFA_APP,
} = Permission;

const PLANS = [VISIT_PLANNING_MANAGEMENT_PELLIX_SFA_APP, VISIT_PLAN_APPROVAL_PELLIX_SFA_APP];

export const WORKDAY: Condition = { permissions: [ENFORCES_THE_USER_TO_ENTER_WORKDAY_INFORMATION_PELLIX_SFA_APP] };
export const PLANNING: Condition = { permissions: PLANS, operator: 'OR' };
export const ORDERING: Condition = { permissions: [ORDERING_PELLIX_SFA_APP] };
export const PLANNING_OR_ORDERING: Condition = { permissions: [...PLANS, ORDERING_PELLIX_SFA_APP], operator: 'OR' };
export const DISTRIBUTORS: Condition = {
  permissions: [ORDERING_PELLIX_SFA_APP, SHOW_DISTRIBUTOR_ON_ORDER_DETAIL_HEADER_PELLIX_SFA_APP],
};
export const SALES_PROMO_CONTRACTS: Condition = {
  permissions: [ORDERING_PELLIX_SFA_APP, CREATE_TELE_SALES_ORDER_PELLIX_SFA_APP],
};
export const PRICING_RULES: Condition = { permissions: [ORDER_USE_PRICING_RULES_PELLIX_SFA_APP] };
const PRICED_ORDERS: Condition = { permissions: [ORDERING_PELLIX_SFA_APP, ORDER_USE_PRICING_RULES_PELLIX_SFA_APP] };

/** Who approves plans sees the visits of his team. */
export const APPROVES_PLANS: Condition = { permissions: [VISIT_PLAN_APPROVAL_PELLIX_SFA_APP] };

/** The full synchronisation of the edition "Pellix SFA". Most edits leave as jobs of their own. */
export const PELLIX_SFA_STEPS: StepGroup[] = [
  { name: 'workday', when: WORKDAY, steps: ['WorkdayInformationService one-way'] },
  {
    name: 'accounts',
    when: PLANNING_OR_ORDERING,
    steps: [
      'MyUserService one-way',
      // Whose customers stay on offer.
      'AccountTeammembersService one-way',
      'MyAccountsService one-way',
      'TeammemberService one-way',
      'AccountContactService one-way',
      'MyAddressesService one-way',
      'OwnerDelegationService one-way',
      'AccountOwnerDelegationService one-way',
      'MyAssortmentPlanService one-way',
    ],
  },
  {
    name: 'visits',
    when: PLANNING,
    steps: [
      'CampaignService one-way',
      'CampaignTargetService one-way',
      'VisitPlanService one-way',
      { when: APPROVES_PLANS, then: 'VisitService one-way', otherwise: 'MyVisitsService one-way' },
      'VisitAccountService one-way',
      'VisitAttendeeService one-way',
      'ApprovalService one-way',
      'MyAccountProductClusterService one-way',
      'ProductClusterService one-way',
      'AccountProductClusterAttachmentService one-way',
      'MySurveyService one-way',
      'SurveyResponseService one-way',
      'SurveyAnswerService one-way',
      'SurveyAnswerAttachmentService one-way',
      'AccountStockHistoryService two-way',
    ],
  },
  {
    name: 'orders',
    when: ORDERING,
    steps: [
      'DirectOrderService one-way',
      'DirectOrderProductService one-way',
      'VisitAccountService one-way',
      'PricelistService one-way',
      'ProductService one-way',
      'ProductFilterService one-way',
      'ProductProductFilterService one-way',
      'ProductColorService one-way',
      'ProductProductColorService one-way',
      'AccountRelationshipService one-way',
      'RelationshipTypeService one-way',
      'ProductStoreTypeService one-way',
      'ApprovalService one-way',
      'DirectOrderApprovalService one-way',
      'CampaignService one-way',
      'CampaignTargetService one-way',
      'CampaignProductService one-way',
      'CampaignBenefitService one-way',
      // Once it is known which products are missing.
      'VisitInstoreProductsService one-way',
    ],
  },
  {
    name: 'distributors',
    when: DISTRIBUTORS,
    steps: ['UserDistributorService one-way', 'DistributorStockService one-way'],
  },
  {
    name: 'pricing',
    when: PRICED_ORDERS,
    steps: [
      'AccountGroupService one-way',
      'AccountAccountGroupService one-way',
      'ProductGroupService one-way',
      'ProductProductGroupService one-way',
      'PricingRuleService one-way',
    ],
  },
  {
    name: 'sales-promo contracts',
    when: SALES_PROMO_CONTRACTS,
    steps: ['SalesPromoContractService two-way', 'SalesPromoContractOrderService two-way'],
  },
];
