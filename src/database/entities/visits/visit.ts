import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, jsonText, syncableTable } from '../../entity';
import type { MergeRules } from '../../merge-rules';
import type { Values } from '../../row-notes';

export enum VisitStatus {
  PLANNED = 350001,
  IN_PROGRESS = 350002,
  COMPLETED = 350003,
  CANCELED = 350004,
  REJECTED = 350005,
  DRAFT = 350006,
}

/** Of visits that have begun, whether they have ended since or not. */
export const BEGUN = [VisitStatus.IN_PROGRESS, VisitStatus.COMPLETED];

export const visits = syncableTable(
  'visits',
  {
    project_id: integer().notNull().default(0),
    account_id: integer(),
    status_id: integer(),
    checkin_datetime: text(),
    checkin_latitude: text(),
    checkin_longitude: text(),
    checkout_datetime: text(),
    checkout_latitude: text(),
    checkout_longitude: text(),
    visit_notes: text().notNull().default(''),
    subject_id: integer(),
    location: text(),
    external_id: text(),
    activity_type_id: integer().notNull().default(0),
    primary_campaign_id: integer(),
    pre_visit_checks: text().notNull().default(''),
    develop_the_relationship: integer().notNull().default(0),
    validate_need: integer().notNull().default(0),
    potential_needs: text().notNull().default(''),
    actions_description: text().notNull().default(''),
    for_who: text().notNull().default(''),
    actions_plan: text().notNull().default(''),
    make_proposal: integer().notNull().default(0),
    solve_problem: integer().notNull().default(0),
    problem_description: text().notNull().default(''),
    solution_plan: text().notNull().default(''),
    information_and_actions: text().notNull().default(''),
    objective_achieved_state_id: integer().notNull().default(0),
    objective_achieved_comments: text().notNull().default(''),
    /** Ids of standard-list items as a JSON list. */
    activity_type_ids: jsonText(),
    recurring_visit_id: integer().default(0),
    is_o365: integer().notNull().default(0),
    sales_done_in_visit: integer(),
    visit_plan_id: integer(),
    visit_plan_uuid: text(),
    /** Place of the visit among those of its day. */
    sort_order: integer().default(0),
    sync_to_o365: integer().notNull().default(0),
    distance_check_disabled: integer().notNull().default(0),
    rejection_reason_id: integer(),
    /** 1 when the visit was closed because another one was checked in. */
    checked_out_automatically: integer().default(0),
    checked_in_with_call: integer().default(0),
  },
  ['account_id', 'visit_plan_uuid'],
);

/** Times that were never taken come in many ways. */
export const isTaken = (time: string | null): boolean => !!time && time !== 'N/A' && time !== '0000-00-00 00:00:00';

/**
 * How far a visit has come. One that was begun or called off is not merely planned any more. One that was carried out stays
 * so; what its user noted when he ended it counts more than that the app has ended it by itself, also where he has reopened
 * it since.
 */
function progressOf({ status_id, checked_out_automatically: isByApp, checkout_datetime: time }: Values): number {
  if (status_id === VisitStatus.PLANNED || status_id === VisitStatus.DRAFT) return -1;
  const isEnded = status_id === VisitStatus.COMPLETED;
  if (isByApp) return isEnded ? 1 : 0;
  return isEnded ? 3 : isTaken(time as string | null) ? 2 : 0;
}

/** One visit of a user to an account, planned or ad hoc, with its check-in and check-out. */
export class Visit extends entity(visits) {
  static readonly merging: MergeRules = {
    together: [
      {
        choice: ['status_id'],
        columns: ['checkin', 'checkout']
          .flatMap((step) => ['datetime', 'latitude', 'longitude'].map((what) => `${step}_${what}`))
          .concat('checked_out_automatically', 'checked_in_with_call', 'rejection_reason_id'),
        rank: progressOf,
      },
    ],
  };

  declare account_name?: string | null;
  declare account_uuid?: string | null;
  declare account_primary_address_lat?: string | null;
  declare account_primary_address_lon?: string | null;
  declare calendar_event_uuid?: string | null;
  declare calendar_event_subject?: string | null;
  declare calendar_event_location?: string | null;
  declare calendar_event_start?: string | null;
  declare calendar_event_end?: string | null;
  declare campaign_name?: string | null;
  declare campaign_description?: string | null;
  declare campaign_start_date?: string | null;
  declare campaign_end_date?: string | null;
  declare campaign_objective?: string | null;
  declare campaign_conclusion?: string | null;

  get is_checkin_done(): boolean {
    return isTaken(this.checkin_datetime);
  }

  get is_checkout_done(): boolean {
    return isTaken(this.checkout_datetime) || this.checked_out_automatically === 1;
  }

  get is_completed(): boolean {
    return this.status_id === VisitStatus.COMPLETED;
  }

  canDelete(userId: number): boolean {
    return this.owner_id === userId && this.status_id !== VisitStatus.REJECTED && !this.is_completed;
  }
}
