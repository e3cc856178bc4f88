import { AppName } from '../../core/app-state.service';
import type { User } from '../../database/entities/users/user';
import { MODEL_SERVICES, type ServiceName } from '../../services/model-services';
import { PELLIX_SFA_STEPS } from './pellix-sfa';
import { PELLIX_SFA_FIRST } from './pellix-sfa-first';
import { QUORVANE_STEPS } from './quorvane';
import { QUORVANE_FIRST } from './quorvane-first';
import { chosen, holds, type Condition, type ModelGroup, type Skipped, type Step, type StepGroup } from './step';

const LISTS: Record<AppName, { full: StepGroup[]; first: ModelGroup[] }> = {
  [AppName.QVN]: { full: QUORVANE_STEPS, first: QUORVANE_FIRST },
  [AppName.SFA]: { full: PELLIX_SFA_STEPS, first: PELLIX_SFA_FIRST },
};

/** Without an edition there would be no steps, and a run over none would count as complete. */
function listsOf(edition: AppName) {
  const lists = LISTS[edition];
  if (!lists) throw new Error(`There is no edition "${edition}".`);
  return lists;
}

const groupsFor = <Group extends { when: Condition }>(groups: Group[], user: User) =>
  groups.filter(({ when }) => holds(when, user));

/** The steps of a full synchronisation after those that everybody takes. */
export function fullSteps(user: User, edition: AppName): (Step | Skipped)[] {
  return groupsFor(listsOf(edition).full, user).flatMap(({ steps }) => chosen<Step | Skipped>(steps, user));
}

/** Models that are read from the beginning, and the steps that follow once all of them are here. */
export interface Models {
  models: ServiceName[];
  closing: Step[];
}

export function firstModels(user: User, edition: AppName): Models {
  return modelsOf(listsOf(edition).first, user);
}

export function modelsOf(groups: ModelGroup[], user: User): Models {
  const held = groupsFor(groups, user);
  return {
    models: held.flatMap(({ models = [] }) => chosen<ServiceName>(models, user)),
    closing: held.flatMap(({ closing = [] }) => closing),
  };
}

function sender(step: Step | Skipped, table: string): ServiceName | undefined {
  if (typeof step !== 'string' || !step.endsWith(' two-way')) return undefined;
  const name = step.split(' ')[0] as ServiceName;
  return MODEL_SERVICES[name].table === table ? name : undefined;
}

/** The services by which the user's full synchronisation sends his edits in a table. Each may send only some rows. */
export function sendersOf(table: string, user: User, edition: AppName): ServiceName[] {
  return fullSteps(user, edition).flatMap((step) => sender(step, table) ?? []);
}

/** Whether a user only reads a table that others of his edition send by the same step. */
export function isOnlyRead(table: string, user: User, edition: AppName): boolean {
  // As long as his roles are not known, what he has edited counts as his to send.
  if (!user.roles?.data || sendersOf(table, user, edition).length) return false;
  const steps = groupsFor(listsOf(edition).full, user).flatMap((group) => group.steps);
  return steps.some(
    (step) => typeof step !== 'string' && [step.then, step.otherwise].some((way) => sender(way, table) !== undefined),
  );
}
