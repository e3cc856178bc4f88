import type { Type } from '@angular/core';
import type { ServiceName } from './model-tables';
import type { RecordSender } from './record-senders.service';

type LoadCascade = () => Promise<Type<RecordSender>>;

/** The record needs more than its own push: a routine that comes with its services. */
const NOT_BUILT = null;

/** What sends a record of each table: the service whose push is enough for it, or a cascade. */
export const SINGLE_ENTITY_SYNC_HANDLERS: Record<string, ServiceName | LoadCascade | null | undefined> = {
  // With its visits and its approval.
  visit_plans: NOT_BUILT,
  // With its answers.
  survey_responses: NOT_BUILT,
  // With the names of its attachments.
  survey_answers: NOT_BUILT,
  // Through the service of its type.
  attachments: NOT_BUILT,
  // With its calendar event and its attendees.
  visits: NOT_BUILT,
  addresses: 'AddressService',
  contacts: 'AccountContactService',
  // With its approval.
  specifications: NOT_BUILT,
  // With the score of its base.
  specification_building_part: NOT_BUILT,
  // With its cards.
  specification_nen2767_scores: NOT_BUILT,
  specification_section: 'SpecificationSectionService',
  // With its filters and pre-treatments.
  specification_surfaces: NOT_BUILT,
  specification_surface_pre_treatment: 'SpecificationSurfacePreTreatmentService',
  user_section: 'UserSectionService',
  user_painting_system: 'UserPaintingSystemService',
  attendees: 'VisitAttendeeService',
  // Its end must not lie before its start.
  calendar_events: NOT_BUILT,
  // With the plan, where the decision came too late.
  approvals: NOT_BUILT,
  // With its lines, its contract and its approval.
  direct_orders: NOT_BUILT,
  direct_order_products: 'DirectOrderProductService',
  account_product_cluster: 'AccountProductClusterService',
  specification_surface_filters: 'SpecificationSurfaceFilterService',
  account_stock_histories: 'AccountStockHistoryService',
  workday_information: 'WorkdayInformationService',
};

/** Tables whose rows leave with the record that they belong to. Changes that have no job get one for that record. */
export const SENT_WITH_PARENT = ['direct_order_products'];
