import type { User, UserBusinessArea } from '../../database/entities/users/user';
import type { PermissionOperator } from '../../session/permission-rules';
import type { Permission } from '../../session/permission';
import type { ServiceName } from '../../services/model-services';

/** Which users get the steps or models beside it. Every part that is given has to hold. */
export interface Condition {
  permissions?: Permission[];
  /** With "OR" one of the permissions is enough. */
  operator?: PermissionOperator;
  businessArea?: UserBusinessArea;
  role?: string;
}

/** How a service brings its records up to date, or an operation of its own. */
export type Way =
  | 'two-way'
  | 'one-way'
  | 'from the initial date'
  | 'first'
  | 'checkForSurveyAnswerAttachmentUpdatesP()'
  | 'deleteClosedSpecifications()'
  | 'deleteEventsWithoutVisits()'
  | 'initializeTable()'
  | 'removeRemoteDeletedLocalData()'
  | 'sendOrdersToHandling()'
  | 'synchronize()'
  | 'synchronizeVisitPlanApprovals()';

export type Step = `${ServiceName} ${Way}`;

/** A step that this user does not take, and what the log says instead. */
export interface Skipped {
  skip: string;
}

/** One of two, by what the user may do. */
export interface Choice<Item> {
  when: Condition;
  then: Item;
  otherwise: Item;
}

export interface StepGroup {
  name: string;
  when: Condition;
  steps: (Step | Choice<Step | Skipped>)[];
}

/** Models that are read from the beginning, and what can only be done once all of them are here. */
export interface ModelGroup {
  when: Condition;
  models?: (ServiceName | Choice<ServiceName>)[];
  closing?: Step[];
}

export function holds({ permissions, operator, businessArea, role }: Condition, user: User): boolean {
  return (
    (!permissions || user.hasPermissions(permissions, operator)) &&
    (!businessArea || user.business_area === businessArea) &&
    (!role || user.hasRoles(role))
  );
}

/** The items for this user. */
export function chosen<Item extends string | Skipped>(items: (Item | Choice<Item>)[], user: User): Item[] {
  const isChoice = (item: Item | Choice<Item>): item is Choice<Item> => typeof item === 'object' && 'when' in item;
  return items.map((item) => {
    if (!isChoice(item)) return item;
    return holds(item.when, user) ? item.then : item.otherwise;
  });
}
