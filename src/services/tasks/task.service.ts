import { Injectable } from '@angular/core';
import { Task, TaskStatus } from '../../database/entities/tasks/task';
import { joinById, type JoinRelation, NOT_DELETED } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { and, changedSince, rule } from '../../sync/remote-query';
import type { RowSource } from '../../sync/row-source';
import { modelType } from '../system/model-type';
import { LIVE_EVENT } from '../visits/visit-joins';

const ACCOUNT = modelType('Account');
const VISIT = modelType('Visit');

/** The texts of its lists, its users, and the account or visit that it belongs to: their ids may be the same. */
export const TASK_RELATIONS: JoinRelation[] = [
  ...joinById('users', ['owner', 'created_by', 'modified_by']),
  ...joinById('std_list_items', ['category', 'status', 'priority', 'duration']),
  {
    table: 'accounts',
    alias: 'account_linked',
    property: 'id',
    joinProperty: 'taskable_id',
    onExtraQuery: `task.taskable_type = '${ACCOUNT}' AND account_linked.deleted_at IS NULL`,
  },
  {
    table: 'visits',
    alias: 'visit',
    property: 'id',
    joinProperty: 'taskable_id',
    onExtraQuery: `task.taskable_type = '${VISIT}'`,
  },
  { ...LIVE_EVENT, joinProperty: 'visit.uuid' },
  { table: 'tasks', alias: 'parent_task', property: 'id', joinProperty: 'parent_id' },
];

/** Without these no task is saved. */
export const REQUIRED_OF_TASK: (keyof Task)[] = ['owner_id', 'subject', 'category_id', 'priority_id', 'due_datetime'];

const tasksOf = (table: string, type: string): ParentRows => ({
  field: 'taskables.taskable_id',
  ids: `SELECT id FROM ${table} WHERE id IS NOT NULL AND deleted_at IS NULL`,
  rules: [rule('taskables.taskable_type', 'equal', type, 'string')],
});

/** The tasks of the accounts and visits here that are open, or were. */
@Injectable({ providedIn: 'root' })
export class TaskService extends BaseRemoteModelService<Task> {
  readonly modelType = Task;
  readonly tableAlias = 'task';
  readonly modelApiPath = 'tasks';
  readonly modelStorageKey = 'tasks';
  override readonly apiIncludes = ['taskables'];

  protected override parents(): ParentRows[] {
    return [tasksOf('accounts', ACCOUNT), tasksOf('visits', VISIT)];
  }

  /** At first only open ones. Later those that were finished meanwhile, too: here they may still stand as open. */
  protected override async window(since: string) {
    const isFirst = await this.isFirstRead(since);
    const open = rule('status_id', 'in', [TaskStatus.PLANNED, TaskStatus.IN_PROGRESS]);
    return and(...(isFirst ? [open] : []), changedSince(since));
  }

  protected override nameHere(): string {
    return 't.subject';
  }

  /** A task may belong to several records there; here it belongs to the first. */
  protected override source(): RowSource {
    return {
      table: this.getTableName(),
      columns: {
        taskable_id: 'taskables.data[0].taskable_id',
        taskable_type: 'taskables.data[0].taskable_type',
      },
    };
  }

  /** The tasks of an account or a visit, the next one first, with the texts of their lists and whom they concern. */
  findLocalTasks(taskableId: number, taskableType: string): Promise<Task[]> {
    const query = {
      condition: 'AND' as const,
      rules: [
        NOT_DELETED,
        { property: 'taskable_id', operator: '=', value: taskableId },
        { property: 'taskable_type', operator: '=', value: taskableType },
      ],
      orderBy: { sort: 'due_datetime' },
    };
    return this.findLocalWhereP(query, TASK_RELATIONS);
  }
}
