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
];
const SPECIFICATIONS = [
  'SelectionPrimaryNrvBrands',
  'SelectionInvolvedPartiesRole',
  'SelectionProjectFunding',
  'SelectionProjectIndustrySector',
  'SelectionProjectPaintLifecycle',
  'SelectionProjectStatus',
  'SelectionProjectType',
  'SelectionSpecificationSystemSets',
  'SelectionSpecificationTypes',
  'SelectionBuildingPartBase',
  'SelectionScoreItemClassifications',
  'SelectionCommonApprovalStatus',
];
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
];
const ACTIVITIES = [
  'SelectionAttendeeTypes',
  'SelectionVisitActivityTypes',
  'SelectionCampaignStatus',
  'SelectionMonths',
];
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
];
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
];
const SFA_ORDERING = [
  'selectionDirectOrderStatus',
  'SelectionDirectOrderSendStatus',
  'SelectionAddressType',
  'SelectionCommonApprovalStatus',
  'SelectionStoreTypes',
  'SelectionApprovalStatus',
  'SelectionOcfAccountType3',
];

/** The lists that the user's screens choose from. */
export function standardListNames(user: User): Set<string> {
  const holds = (...permissions: Permission[]) => user.hasPermissions(permissions, 'OR');
  const isCoatings = user.business_area === UserBusinessArea.COATINGS;
  const groups: [boolean, string[]][] = [
    [true, EVERYBODY],
    [holds(Permission.SPECIFICATION_MANAGEMENT_QUORVANE_APP), SPECIFICATIONS],
    [holds(Permission.ORDERING_PELLIX_QUORVANE_APP), ORDERING],
    [holds(Permission.ACTIVITIES_QUORVANE_APP) || isCoatings, ACTIVITIES],
    [isCoatings, OPPORTUNITIES],
    [
      holds(Permission.VISIT_PLANNING_MANAGEMENT_PELLIX_SFA_APP, Permission.VISIT_PLAN_APPROVAL_PELLIX_SFA_APP),
      VISIT_PLANNING,
    ],
    [holds(Permission.ORDERING_PELLIX_SFA_APP), SFA_ORDERING],
    [holds(Permission.ORDERING_DASHBOARD_PRODUCT_SEGMENT_VALUE_PELLIX_SFA_APP), ['SelectionOpportunitySegment']],
  ];
  return new Set(groups.flatMap(([isGiven, names]) => (isGiven ? names : [])));
}
