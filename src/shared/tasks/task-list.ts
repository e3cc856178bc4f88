/*
 * Describes the list of tasks below an account or a visit: its columns, how its rows are read, and
 * what opening and adding do. The result is plain configuration for the related list, which calls
 * the functions with the owning record or a task. Reading and adding both depend on the owner's id
 * being known.
 */
import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { UtilityService } from '../../core/utility.service';
import type { Task } from '../../database/entities/tasks/task';
import { modelType } from '../../services/system/model-type';
import { TaskService } from '../../services/tasks/task.service';
import type { RelatedList } from '../lists/related-list.component';
import { shownText } from '../pages/field-value';
import { recordAddress } from '../pages/record-address';
import { PickerService } from '../pickers/picker.service';
import { visitBadge } from '../ui/approval-tone';
import { NewTaskModal } from './new-task.modal';

/**
 * Names the input of `NewTaskModal` that takes the owner's id: for `Visit` and id 7 the modal is
 * opened with `{ visitId: 7 }`.
 */
const INPUTS = { Account: 'accountId', Visit: 'visitId' } as const;

/** The tasks of an account or a visit. */
export function taskList(owner: keyof typeof INPUTS): RelatedList<{ id: number | null }, Task> {
  // Injected here and not in the callbacks, which run later, outside an injection context.
  // `taskList` must therefore itself be called within one, such as a field initialiser.
  const pickers = inject(PickerService);
  const router = inject(Router);
  const service = inject(TaskService);
  const utility = inject(UtilityService);

  return {
    title: 'tasks.label',
    empty: 'tasks.message.info.noTasks',
    columns: [
      { label: 'tasks.form.subject', width: 3, value: ({ subject }) => subject },
      {
        label: 'tasks.form.dueDate',
        width: 3,
        // A missing due date gives an empty text, which `||` turns into N/A.
        value: ({ due_datetime }) => shownText('time', due_datetime) || 'N/A',
        phone: 'detail',
      },
      { label: 'tasks.form.owner', width: 2, value: ({ owner_fullname }) => owner_fullname },
      {
        label: 'tasks.form.category',
        width: 2,
        // The translation key is preferred; the stored value stands in when a task has none.
        value: (task) => task.category_i18n_key || task.category_value,
        isKey: true,
        wideOnly: true,
      },
      {
        label: 'tasks.form.status',
        width: 2,
        value: (task) => task.status_i18n_key || task.status_value,
        isKey: true,
        // Tasks share the statuses of visits.
        tone: ({ status_id }) => visitBadge(status_id)?.tone ?? 'open',
      },
    ],
    service,
    // Without an id no task can refer to the owner, so the list is empty and no query is made.
    read: async ({ id }) => (id === null ? [] : service.findLocalTasks(id, modelType(owner))),
    open: (task) => router.navigate(['/tasks-detail'], { queryParams: { task: recordAddress(task) } }),
    // A task names its owner by the id that the back end gives.
    add: ({ id }) =>
      id === null
        ? utility.presentI18nToast({ key: 'tasks.message.info.ownerNotSent', color: 'warning' })
        : pickers.open(NewTaskModal, { [INPUTS[owner]]: id }),
  };
}
