import { getTableName } from 'drizzle-orm';
import { DatabaseError } from './database-error';
import type { EntityClass } from './entity';
import { AccountAccountGroup } from './entities/accounts/account-account-group';
import { AccountGroup } from './entities/accounts/account-group';
import { AccountOpportunityPhase } from './entities/accounts/account-opportunity-phase';
import { AccountOwnerDelegation } from './entities/accounts/account-owner-delegation';
import { AccountProductCluster } from './entities/accounts/account-product-cluster';
import { AccountRelationship } from './entities/accounts/account-relationship';
import { AccountTeamMember } from './entities/accounts/account-team-member';
import { Account } from './entities/accounts/account';
import { Address } from './entities/accounts/address';
import { AssortmentPlan } from './entities/accounts/assortment-plan';
import { RelationshipType } from './entities/accounts/relationship-type';
import { Teammembers } from './entities/accounts/teammembers';
import { Approval } from './entities/approvals/approval';
import { CampaignBenefit } from './entities/campaigns/campaign-benefit';
import { CampaignProduct } from './entities/campaigns/campaign-product';
import { CampaignSurvey } from './entities/campaigns/campaign-survey';
import { CampaignTarget } from './entities/campaigns/campaign-target';
import { CampaignVisit } from './entities/campaigns/campaign-visit';
import { Campaign } from './entities/campaigns/campaign';
import { Case } from './entities/cases/case';
import { Contact } from './entities/contacts/contact';
import { DocumentFolder } from './entities/documents/document-folder';
import { Document } from './entities/documents/document';
import { Competitor } from './entities/opportunities/competitor';
import { Opportunity } from './entities/opportunities/opportunity';
import { DirectOrderProduct } from './entities/orders/direct-order-product';
import { DirectOrder } from './entities/orders/direct-order';
import { DistributorStock } from './entities/orders/distributor-stock';
import { SalesPromoContract, SalesPromoContractOrder } from './entities/orders/sales-promo-contract';
import { Pricelist } from './entities/products/pricelist';
import { PricingRule } from './entities/products/pricing-rule';
import { ProductCluster } from './entities/products/product-cluster';
import { ProductColor, ProductProductColor } from './entities/products/product-color';
import { ProductFilter, ProductProductFilter } from './entities/products/product-filter';
import { ProductGroup, ProductProductGroup } from './entities/products/product-group';
import { ProductStoreType } from './entities/products/product-store-type';
import { Product } from './entities/products/product';
import { UnitType } from './entities/products/unit-type';
import { Project } from './entities/projects/project';
import { UserPaintingSystem, UserPreTreatment, UserSection } from './entities/specifications/bookmarks';
import {
  BuildingPart,
  BuildingPartPaintingSystem,
  BuildingPartPreTreatment,
  BuildingPartSection,
} from './entities/specifications/building-part';
import { Nen2767ScoreItem } from './entities/specifications/nen2767-score-item';
import {
  PaintingSystemFilter,
  PaintingSystemFilterOption,
  PaintSysPaintSysFilterOpt,
} from './entities/specifications/painting-system-filter';
import {
  PaintingSystemLayer,
  PaintingSystemPaintingSystemLayer,
} from './entities/specifications/painting-system-layer';
import { PaintingSystemSection } from './entities/specifications/painting-system-section';
import { PaintingSystem } from './entities/specifications/painting-system';
import { PaintspecProduct } from './entities/specifications/paintspec-product';
import { PreTreatment } from './entities/specifications/pre-treatment';
import { SectionGroup } from './entities/specifications/section-group';
import { Section } from './entities/specifications/section';
import { SpecificationBuildingPart } from './entities/specifications/specification-building-part';
import { SpecificationNenScoreCard } from './entities/specifications/specification-nen-score-card';
import { SpecificationNen2767Score } from './entities/specifications/specification-nen2767-score';
import { SpecificationSection } from './entities/specifications/specification-section';
import { SpecificationSurfaceFilter } from './entities/specifications/specification-surface-filter';
import { SpecificationSurfacePreTreatment } from './entities/specifications/specification-surface-pre-treatment';
import { SpecificationSurface } from './entities/specifications/specification-surface';
import { Specification } from './entities/specifications/specification';
import { SurveyAnswer } from './entities/surveys/survey-answer';
import { SurveyQuestion } from './entities/surveys/survey-question';
import { SurveyResponse } from './entities/surveys/survey-response';
import { SurveySection } from './entities/surveys/survey-section';
import { Survey } from './entities/surveys/survey';
import { Attachment } from './entities/system/attachment';
import { ChinaCity } from './entities/system/china-city';
import { QueueJob } from './entities/system/queue-job';
import { StandardListItem } from './entities/system/standard-list-item';
import { Task } from './entities/tasks/task';
import { OwnerDelegation } from './entities/users/owner-delegation';
import { UserDistributor } from './entities/users/user-distributor';
import { User } from './entities/users/user';
import { AccountStockHistory } from './entities/visits/account-stock-history';
import { Attendee } from './entities/visits/attendee';
import { CalendarEvent } from './entities/visits/calendar-event';
import { DistributionSurveyItem } from './entities/visits/distribution-survey-item';
import { DistributionSurvey } from './entities/visits/distribution-survey';
import { PricingSurveyItem } from './entities/visits/pricing-survey-item';
import { PricingSurvey } from './entities/visits/pricing-survey';
import { VisitCampaign } from './entities/visits/visit-campaign';
import { VisitPlanTemplate } from './entities/visits/visit-plan-template';
import { VisitPlan } from './entities/visits/visit-plan';
import { VisitSurvey } from './entities/visits/visit-survey';
import { Visit } from './entities/visits/visit';
import { WorkdayInformation } from './entities/visits/workday-information';

/** Every table of a user's database. */
export const ENTITY_CLASSES: readonly EntityClass[] = [
  Account,
  AccountAccountGroup,
  AccountGroup,
  AccountOpportunityPhase,
  AccountOwnerDelegation,
  AccountProductCluster,
  AccountRelationship,
  AccountStockHistory,
  AccountTeamMember,
  Address,
  Approval,
  AssortmentPlan,
  Attachment,
  Attendee,
  BuildingPart,
  BuildingPartPaintingSystem,
  BuildingPartPreTreatment,
  BuildingPartSection,
  CalendarEvent,
  Campaign,
  CampaignBenefit,
  CampaignProduct,
  CampaignSurvey,
  CampaignTarget,
  CampaignVisit,
  Case,
  ChinaCity,
  Competitor,
  Contact,
  DirectOrder,
  DirectOrderProduct,
  DistributionSurvey,
  DistributionSurveyItem,
  DistributorStock,
  Document,
  DocumentFolder,
  Nen2767ScoreItem,
  Opportunity,
  OwnerDelegation,
  PaintSysPaintSysFilterOpt,
  PaintingSystem,
  PaintingSystemFilter,
  PaintingSystemFilterOption,
  PaintingSystemLayer,
  PaintingSystemPaintingSystemLayer,
  PaintingSystemSection,
  PaintspecProduct,
  PreTreatment,
  Pricelist,
  PricingRule,
  PricingSurvey,
  PricingSurveyItem,
  Product,
  ProductCluster,
  ProductColor,
  ProductFilter,
  ProductGroup,
  ProductProductColor,
  ProductProductFilter,
  ProductProductGroup,
  ProductStoreType,
  Project,
  QueueJob,
  RelationshipType,
  SalesPromoContract,
  SalesPromoContractOrder,
  Section,
  SectionGroup,
  Specification,
  SpecificationBuildingPart,
  SpecificationNen2767Score,
  SpecificationNenScoreCard,
  SpecificationSection,
  SpecificationSurface,
  SpecificationSurfaceFilter,
  SpecificationSurfacePreTreatment,
  StandardListItem,
  Survey,
  SurveyAnswer,
  SurveyQuestion,
  SurveyResponse,
  SurveySection,
  Task,
  Teammembers,
  UnitType,
  User,
  UserDistributor,
  UserPaintingSystem,
  UserPreTreatment,
  UserSection,
  Visit,
  VisitCampaign,
  VisitPlan,
  VisitPlanTemplate,
  VisitSurvey,
  WorkdayInformation,
];

const byTable = new Map(ENTITY_CLASSES.map((type) => [getTableName(type.table), type]));

export function entityClassOf(table: string): EntityClass {
  const type = byTable.get(table);
  if (!type) throw new DatabaseError('bad-input', `There is no table "${table}"`);
  return type;
}
