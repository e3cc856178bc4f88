import { UserBusinessArea } from '../../database/entities/users/user';
import { Permission } from '../../session/permission';
import type { Condition, Step, StepGroup } from './step';

const {
  ACTIVITIES_QUORVANE_APP,
  ORDERING_PELLIX_QUORVANE_APP,
  SPECIFICATION_MANAGEMENT_QUORVANE_APP,
  VISIT_PLAN_APPROVAL_QUORVANE_APP,
  VISIT_PLANNING_MANAGEMENT_QUORVANE_APP,
} = Permission;
const { COATINGS } = UserBusinessArea;

/** Representatives answer the surveys of a store; their managers only read the answers. */
const ANSWERS_SURVEYS: Condition = { role: 'CRM_APP_VISIT_PLAN' };

/** Who plans visits to stores, and who approves the plans: each needs the stores. */
export const STORE_VISIT_PLANNING: Condition = {
  permissions: [VISIT_PLANNING_MANAGEMENT_QUORVANE_APP, VISIT_PLAN_APPROVAL_QUORVANE_APP],
  operator: 'OR',
};

export const CONTACTS: Condition = {
  businessArea: COATINGS,
  permissions: [VISIT_PLANNING_MANAGEMENT_QUORVANE_APP, VISIT_PLAN_APPROVAL_QUORVANE_APP, ORDERING_PELLIX_QUORVANE_APP],
};

/** Orders and the questions of surveys are filled with products. */
export const CATALOGUE: Condition = {
  permissions: [ORDERING_PELLIX_QUORVANE_APP, ACTIVITIES_QUORVANE_APP],
  operator: 'OR',
};

export const SPECIFICATION_TASKS: Condition = {
  businessArea: COATINGS,
  permissions: [SPECIFICATION_MANAGEMENT_QUORVANE_APP, ACTIVITIES_QUORVANE_APP],
};

/** The full synchronisation of the edition "Quorvane". */
export const QUORVANE_STEPS: StepGroup[] = [
  {
    name: 'specifications',
    when: { permissions: [SPECIFICATION_MANAGEMENT_QUORVANE_APP] },
    steps: [
      'SpecificationService two-way',
      'ProjectService one-way',
      'MyUserService one-way',
      'SpecificationBuildingPartService two-way',
      'SpecificationSectionService two-way',
      'UserSectionService two-way',
      'SpecificationSurfaceService two-way',
      'SpecificationSurfacePreTreatmentService two-way',
      'UserPreTreatmentService two-way',
      'UserPaintingSystemService two-way',
      'SpecificationPhotoService two-way',
      'SpecificationCustomerLogoService two-way',
      'SpecificationSurfacePhotoService two-way',
      'SpecificationNen2767ScoreService two-way',
      'SpecificationNenScoreCardService two-way',
      'SpecificationSurfaceFilterService two-way',
      'SpecificationReportService two-way',
      // Once everything that belongs to them has left.
      'SpecificationService deleteClosedSpecifications()',
      'ProductCatalogService synchronize()',
    ],
  },
  {
    name: 'activities',
    when: { permissions: [ACTIVITIES_QUORVANE_APP] },
    steps: [
      'MyVisitsService two-way',
      'MyUserService one-way',
      'VisitAttendeeService two-way',
      'SurveyService one-way',
      'VisitAccountService one-way',
      'AccountService one-way',
      'AccountTeammembersService one-way',
      'CampaignService one-way',
      'SurveyQuestionService one-way',
      'CampaignTargetService one-way',
      'VisitCampaignService initializeTable()',
      'CampaignVisitService one-way',
      'SurveyResponseService two-way',
      'SurveyAnswerAttachmentService two-way',
      'SurveyAnswerService checkForSurveyAnswerAttachmentUpdatesP()',
      'SurveyAnswerService two-way',
      'UnitTypeService one-way',
      'MyAssortmentPlanService two-way',
      'DistributionSurveyItemService one-way',
      'PricingSurveyItemService one-way',
    ],
  },
  {
    name: 'ordering',
    when: { permissions: [ORDERING_PELLIX_QUORVANE_APP] },
    steps: [
      'AccountService one-way',
      'CampaignService one-way',
      'CampaignTargetService one-way',
      'CampaignProductService one-way',
      'DirectOrderService two-way',
      'DirectOrderProductService two-way',
      'DirectOrderService sendOrdersToHandling()',
    ],
  },
  {
    name: 'coatings',
    when: { businessArea: COATINGS },
    steps: [
      'OpportunityService two-way',
      'CompetitorService one-way',
      'AccountOpportunityService one-way',
      'AccountService one-way',
      'PricelistService one-way',
      'ProjectByCountryService one-way',
      'TaskService two-way',
      'MyUserService one-way',
      'CaseService two-way',
      'AccountOpportunityPhaseService two-way',
    ],
  },
  {
    name: 'store visit planning',
    when: STORE_VISIT_PLANNING,
    steps: [
      'MyUserService one-way',
      // A plan that was handed on brings its visits, and they their stores with all that belongs to these.
      'VisitPlanService two-way',
      // Plans and templates are few: those that are gone there need not wait for the user to ask.
      'VisitPlanService removeRemoteDeletedLocalData()',
      'StoreVisitService two-way',
      'AccountStoreService one-way',
      'VisitedStoreService one-way',
      // Nobody can check in at a store without its address.
      'AccountContactService two-way',
      'AddressService two-way',
      'StoreCalendarEventService two-way',
      'VisitAttachmentService two-way',
      'ApprovalService synchronizeVisitPlanApprovals()',
      'VisitPlanTemplateService two-way',
      'VisitPlanTemplateService removeRemoteDeletedLocalData()',
      'StoreSurveyService one-way',
      'StoreSurveyQuestionService one-way',
      'SurveySectionService one-way',
      {
        when: ANSWERS_SURVEYS,
        then: 'StoreSurveyResponseService two-way',
        otherwise: 'StoreSurveyResponseService one-way',
      },
      {
        when: ANSWERS_SURVEYS,
        then: 'StoreSurveyAnswerService checkForSurveyAnswerAttachmentUpdatesP()',
        otherwise: { skip: 'SKIP checkForSurveyAnswerAttachmentUpdates, user is a manager' },
      },
      {
        when: ANSWERS_SURVEYS,
        then: 'StoreSurveyAnswerService two-way',
        otherwise: 'StoreSurveyAnswerService one-way',
      },
      'ApprovalService two-way',
      {
        when: ANSWERS_SURVEYS,
        then: 'StoreSurveyAnswerAttachmentService two-way',
        otherwise: 'StoreSurveyAnswerAttachmentService one-way',
      },
      'DocumentFoldersService one-way',
      'DocumentsService one-way',
    ],
  },
  { name: 'tasks', when: SPECIFICATION_TASKS, steps: ['TaskService two-way'] },
  { name: 'contacts', when: CONTACTS, steps: ['AccountContactService two-way', 'AddressService two-way'] },
  {
    name: 'catalogue',
    when: CATALOGUE,
    steps: [
      'PricelistService one-way',
      'ProductService one-way',
      'ProductGroupService one-way',
      // Once it is known which products are missing.
      'VisitInstoreProductsService one-way',
    ],
  },
];

/** The synchronisation of everything that belongs to specifications, as a user asks for it. */
export const SPECIFICATION_STEPS: Step[] = [
  'SpecificationService from the initial date',
  'ProjectService from the initial date',
  'SpecificationBuildingPartService from the initial date',
  'SpecificationSectionService from the initial date',
  'UserSectionService from the initial date',
  'SpecificationSurfaceService from the initial date',
  'SpecificationSurfacePreTreatmentService from the initial date',
  'UserPreTreatmentService from the initial date',
  'UserPaintingSystemService from the initial date',
  'SpecificationPhotoService from the initial date',
  'SpecificationCustomerLogoService from the initial date',
  'SpecificationSurfacePhotoService from the initial date',
  'SpecificationNen2767ScoreService from the initial date',
  'SpecificationNenScoreCardService from the initial date',
  'SpecificationSurfaceFilterService from the initial date',
  'SpecificationService deleteClosedSpecifications()',
];
