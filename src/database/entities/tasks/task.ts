import { integer, text } from 'drizzle-orm/sqlite-core';
import { DateTimeHelper } from '../../../core/date-time-helper';
import { entity, syncableTable } from '../../entity';
import type { MergeRules } from '../../merge-rules';

export enum TaskStatus {
  PLANNED = 350001,
  IN_PROGRESS = 350002,
  COMPLETED = 350003,
  CANCELED = 350004,
  REJECTED = 350005,
}

export const tasks = syncableTable(
  'tasks',
  {
    parent_id: integer(),
    taskable_id: integer().notNull(),
    taskable_type: text().notNull(),
    subject: text().notNull(),
    description: text().notNull().default(''),
    notes: text().notNull().default(''),
    start_datetime: text(),
    due_datetime: text(),
    completion_datetime: text(),
    completion_percentage: integer().notNull(),
    status_id: integer().notNull(),
    category_id: integer().notNull(),
    priority_id: integer().notNull(),
    project_id: integer().notNull(),
    account_id: integer().notNull(),
    activity_type_id: integer(),
    activity_reason_id: integer(),
    duration_id: integer(),
  },
  ['taskable_id'],
);

/** A task of an account or a visit (`taskable_…`). */
export class Task extends entity(tasks) {
  static readonly merging: MergeRules = {
    together: [{ choice: ['status_id'], columns: ['completion_datetime', 'completion_percentage'] }],
  };

  declare owner_fullname?: string | null;
  declare created_by_fullname?: string | null;
  declare modified_by_fullname?: string | null;
  declare status_value?: string | null;
  declare status_i18n_key?: string | null;
  declare category_value?: string | null;
  declare category_i18n_key?: string | null;
  declare priority_value?: string | null;
  declare duration_value?: string | null;
  /** The account or visit that the task belongs to. */
  declare account_linked_name?: string | null;
  declare account_linked_uuid?: string | null;
  declare calendar_event_subject?: string | null;
  declare parent_task_subject?: string | null;

  /**
   * `due_datetime` as date pickers take and give it: ISO 8601 with the user's offset. Due times are kept to the
   * minute; a value that is no time clears them.
   */
  get due_datetime_iso(): string | null {
    return this.due_datetime ? DateTimeHelper.toLocalIsoString(this.due_datetime) : null;
  }

  set due_datetime_iso(time: string | null) {
    const instant = time ? DateTimeHelper.toInstant(time) : NaN;
    this.due_datetime = Number.isNaN(instant) ? null : DateTimeHelper.toSqlDateTimeString(instant).slice(0, 16);
  }
}
