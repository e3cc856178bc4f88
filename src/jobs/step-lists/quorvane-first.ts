import { UserBusinessArea } from '../../database/entities/users/user';
import { Permission } from '../../session/permission';
import { CATALOGUE, CONTACTS, SPECIFICATION_TASKS, STORE_VISIT_PLANNING } from './quorvane';
import type { ModelGroup } from './step';

/** The first synchronisation of the edition "Quorvane". */
export const QUORVANE_FIRST: ModelGroup[] = [
  {
    when: { permissions: [Permission.SPECIFICATION_MANAGEMENT_QUORVANE_APP] },
    models: [
      'SpecificationService',
      'ProjectService',
      'MyUserService',
      'SpecificationBuildingPartService',
      'SpecificationSectionService',
      'UserSectionService',
      'SpecificationSurfaceService',
      'SpecificationSurfacePreTreatmentService',
      'UserPreTreatmentService',
      'UserPaintingSystemService',
      'SpecificationNen2767ScoreService',
      'SpecificationNenScoreCardService',
      'SpecificationSurfaceFilterService',
    ],
    closing: [
      'SpecificationReportService two-way',
      'SpecificationPhotoService two-way',
      'SpecificationCustomerLogoService two-way',
      'SpecificationSurfacePhotoService two-way',
      'ProductCatalogService synchronize()',
    ],
  },
  {
    when: { permissions: [Permission.ACTIVITIES_QUORVANE_APP] },
    models: [
      // First of all, since a manager reads the visits of those who report to him.
      'MyUserService',
      'MyVisitsService',
      'VisitAttendeeService',
      'SurveyService',
      'VisitAccountService',
      'AccountService',
      'AccountTeammembersService',
      'CampaignService',
      'SurveyQuestionService',
      'CampaignTargetService',
      'CampaignVisitService',
      'SurveyResponseService',
      'SurveyAnswerService',
      'UnitTypeService',
      'MyAssortmentPlanService',
      'DistributionSurveyItemService',
      'PricingSurveyItemService',
    ],
    // Pairs of visits and campaigns can only be made once both are here.
    closing: ['VisitCampaignService initializeTable()', 'SurveyAnswerAttachmentService one-way'],
  },
  {
    when: { permissions: [Permission.ORDERING_PELLIX_QUORVANE_APP] },
    models: [
      'AccountService',
      'CampaignTargetService',
      'CampaignService',
      'CampaignProductService',
      'DirectOrderService',
      'DirectOrderProductService',
    ],
    closing: ['DirectOrderService sendOrdersToHandling()'],
  },
  {
    when: { businessArea: UserBusinessArea.COATINGS },
    models: [
      'OpportunityService',
      'CompetitorService',
      'AccountOpportunityService',
      'AccountService',
      'PricelistService',
      'ProjectByCountryService',
      'TaskService',
      'MyUserService',
      'AccountOpportunityPhaseService',
    ],
    closing: ['CaseService two-way'],
  },
  {
    when: STORE_VISIT_PLANNING,
    models: [
      'MyUserService',
      'AccountStoreService',
      'AccountContactService',
      'AddressService',
      'VisitPlanService',
      'StoreVisitService',
      'VisitPlanTemplateService',
      'StoreSurveyService',
      'StoreSurveyQuestionService',
      'SurveySectionService',
      'StoreSurveyResponseService',
      'StoreSurveyAnswerService',
      'DocumentFoldersService',
      'DocumentsService',
    ],
    closing: [
      'VisitAttachmentService two-way',
      'ApprovalService synchronizeVisitPlanApprovals()',
      'StoreSurveyAnswerService checkForSurveyAnswerAttachmentUpdatesP()',
      'StoreSurveyAnswerAttachmentService two-way',
      'StoreCalendarEventService one-way',
      'ApprovalService one-way',
    ],
  },
  { when: SPECIFICATION_TASKS, models: ['TaskService'] },
  { when: CONTACTS, models: ['AccountContactService', 'AddressService'] },
  {
    when: CATALOGUE,
    models: ['PricelistService', 'ProductService', 'ProductGroupService'],
    closing: ['VisitInstoreProductsService one-way'],
  },
];
