import { UserBusinessArea, type User } from '../../database/entities/users/user';
import { Permission } from '../../session/permission';

const EVERYBODY = [
  'SelectionContactStatus',
  'SelectionContactLanguage',
  'SelectionContactManagementLevel',
  'SelectionContactRole',
  'SelectionCurrencies',
  'SelectionCountries',
  'SelectionLanguage',
  'SelectionProjectRegionOfSales',
  'SelectionVisitsStatus',
  'SelectionTasksCategory',
  'SelectionTasksPriority',
  'SelectionTaskActivityType',
  'SelectionTaskActivityReason',
  'SelectionTaskDuration',
] as const;
const PROJECTS = [
  'SelectionPrimaryNrvBrands',
  'SelectionProjectFunding',
  'SelectionProjectIndustrySector',
  'SelectionProjectPaintLifecycle',
  'SelectionProjectStatus',
  'SelectionProjectType',
] as const;
const SPECIFICATIONS = [
  'SelectionInvolvedPartiesRole',
  'SelectionSpecificationSystemSets',
  'SelectionSpecificationTypes',
  'SelectionBuildingPartBase',
  'SelectionScoreItemClassifications',
  'SelectionCommonApprovalStatus',
] as const;
const ORDERING = [
  'SelectionAccountType',
  'SelectionAccountSubType',
  'SelectionOcfAccountType3',
  'SelectionAccountStatus',
  'SelectionAccountIndustry',
  'SelectionCommonApprovalStatus',
  'SelectionAccountVisitFrequency',
  'SelectionPrimaryNrvBrands',
  'SelectionProductsStatus',
  'selectionDirectOrderStatus',
] as const;
const ACTIVITIES = [
  'SelectionAttendeeTypes',
  'SelectionVisitActivityTypes',
  'SelectionCampaignStatus',
  'SelectionMonths',
] as const;
const OPPORTUNITIES = [
  'SelectionOpportunityPhase',
  'SelectionOpportunityType',
  'SelectionOpportunitySalesMethod',
  'SelectionOpportunityStatus',
  'SelectionOpportunityClassification',
  'SelectionOpportunityMarketSegmentLevel1',
  'SelectionOpportunityVolumeUnit',
  'SelectionSmu',
  'SelectionOpportunityIBPDemandPlan',
  'SelectionOpportunitySubBuOwner',
  'SelectionOpportunityProductCategory',
  'SelectionOpportunityProductSubCategory',
  'SelectionOpportunityFunction',
  'SelectionOpportunityChemistry',
  'SelectionOpportunitySolventTechnology',
  'SelectionOpportunityCuringTechnology',
  'SelectionOpportunityCloseReason',
] as const;
const VISIT_PLANNING = [
  'SelectionAccountLocalSegmentationThree',
  'SelectionVisitActivityTypes',
  'SelectionVisitRejectionReason',
  'SelectionAccountType',
  'SelectionAccountSubType',
  'SelectionCommonApprovalStatus',
  'SelectionStoreTypes',
  'SelectionAccountStatus',
  'SelectionCurrencies',
  'SelectionOcfAccountType3',
] as const;
const SFA_ORDERING = [
  'selectionDirectOrderStatus',
  'SelectionDirectOrderSendStatus',
  'SelectionAddressType',
  'SelectionCommonApprovalStatus',
  'SelectionStoreTypes',
  'SelectionApprovalStatus',
  'SelectionOcfAccountType3',
] as const;

const STORES = ['SelectionStoreTypes', 'SelectionAccountStatus'] as const;

/** The lists of the case-management back end, each with the name under which it is stored here. */
export const CASE_LISTS = {
  case_symptom_level_1: 'SelectionCaseSymptomLevel1',
  case_symptom_level_2: 'SelectionCaseSymptomLevel2',
  case_symptom_level_3: 'SelectionCaseSymptomLevel3',
  case_marketing_sales_unit: 'SelectionCaseMarketingSalesUnit',
  case_internal_status: 'SelectionCaseInternalStatus',
  case_customer_status: 'SelectionCaseCustomerStatus',
  case_source: 'SelectionCaseSource',
} as const;

const SEGMENTS = ['SelectionOpportunitySegment'] as const;

type Lists =
  | typeof EVERYBODY
  | typeof PROJECTS
  | typeof SPECIFICATIONS
  | typeof ORDERING
  | typeof ACTIVITIES
  | typeof OPPORTUNITIES
  | typeof VISIT_PLANNING
  | typeof SFA_ORDERING
  | typeof SEGMENTS;

/** Every list that a device can have. */
export type StandardListName = Lists[number] | (typeof CASE_LISTS)[keyof typeof CASE_LISTS];

/** The lists that the user's screens choose from. */
export function standardListNames(user: User): Set<string> {
  const holds = (...permissions: Permission[]) => user.hasPermissions(permissions, 'OR');
  const isCoatings = user.business_area === UserBusinessArea.COATINGS;
  const groups: [boolean, readonly StandardListName[]][] = [
    [true, EVERYBODY],
    [holds(Permission.SPECIFICATION_MANAGEMENT_QUORVANE_APP, Permission.PROJECT_MANAGEMENT_QUORVANE_APP), PROJECTS],
    [holds(Permission.SPECIFICATION_MANAGEMENT_QUORVANE_APP), SPECIFICATIONS],
    [holds(Permission.ORDERING_PELLIX_QUORVANE_APP), ORDERING],
    [holds(Permission.ACTIVITIES_QUORVANE_APP) || isCoatings, ACTIVITIES],
    [isCoatings, OPPORTUNITIES],
    [
      holds(Permission.VISIT_PLANNING_MANAGEMENT_PELLIX_SFA_APP, Permission.VISIT_PLAN_APPROVAL_PELLIX_SFA_APP),
      VISIT_PLANNING,
    ],
    [holds(Permission.ORDERING_PELLIX_SFA_APP), SFA_ORDERING],
    [
      holds(
        Permission.STORE_ACCOUNT_MANAGEMENT_PELLIX_SFA_APP,
        Permission.VISIT_PLANNING_MANAGEMENT_QUORVANE_APP,
        Permission.VISIT_PLAN_APPROVAL_QUORVANE_APP,
      ),
      STORES,
    ],
    [holds(Permission.ORDERING_DASHBOARD_PRODUCT_SEGMENT_VALUE_PELLIX_SFA_APP), SEGMENTS],
  ];
  return new Set(groups.flatMap(([isGiven, names]) => (isGiven ? names : [])));
}
