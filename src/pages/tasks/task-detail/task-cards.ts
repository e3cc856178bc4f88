/*
 * Describes the cards on which a task is shown and edited, as data for a record page. `taskCards`
 * lists the fields in their order, `field` builds each entry from a label, a property and optional
 * settings, and `pickAccount` turns a picked account into the values to change. Whether a field
 * appears can depend on the task itself, on editing or on `withDuration`.
 */
import { TaskStatus, type Task } from '../../../database/entities/tasks/task';
import { modelType } from '../../../services/system/model-type';
import type { RecordCard, RecordField } from '../../../shared/pages/record-field';
import { joinedAccountName } from '../../../shared/pages/record-texts';
import { WRITTEN_FIELDS } from '../../../shared/pages/written-fields';
import { AccountSelectListModal } from '../../../shared/pickers/account-select-list-modal.component';
import type { PickerService } from '../../../shared/pickers/picker.service';
import { UserSelectListModal } from '../../../shared/pickers/user-select-list-modal.component';

/**
 * `more` is spread last, so it can override the label and the name.
 */
const field = (label: string, name: keyof Task & string, more: Partial<RecordField<Task>> = {}): RecordField<Task> => ({
  label: `tasks.form.${label}`,
  name,
  ...more,
});

/** Another account gets the task. */
async function pickAccount(pickers: PickerService): Promise<object | undefined> {
  // Stays undefined when nothing is picked, so no values are changed. Otherwise id, name and uuid
  // change together; replacing the id alone would leave the name of the former account on display.
  const chosen = await pickers.open(AccountSelectListModal);
  return (
    chosen && {
      taskable_id: chosen.account_id,
      account_linked_name: chosen.account_name,
      account_linked_uuid: chosen.account_uuid,
    }
  );
}

/** The fields of a task. How long it takes is of use to some users only. */
export const taskCards = (withDuration: boolean): RecordCard<Task>[] => [
  {
    fields: [
      field('subject', 'subject', { wide: true }),
      field('owner', 'owner_fullname', {
        column: 'owner_id',
        pick: (pickers) => pickers.open(UserSelectListModal),
      }),
      // Tasks share the statuses of visits.
      field('status', 'status_value', { list: 'SelectionVisitsStatus' }),
      field('linkedToAccount', 'account_linked_name', {
        column: 'taskable_id',
        pick: pickAccount,
        text: joinedAccountName('account_linked'),
        // The type tells what `taskable_id` points to. A task linked to a visit shows the locked
        // visit field below instead, so an account cannot be picked over the visit's id.
        shown: ({ taskable_type }) => taskable_type === modelType('Account'),
      }),
      field('linkedToVisit', 'calendar_event_subject', {
        locked: true,
        shown: ({ taskable_type }) => taskable_type === modelType('Visit'),
      }),
      field('category', 'category_value', { list: 'SelectionTasksCategory' }),
      field('priority', 'priority_value', { list: 'SelectionTasksPriority' }),
      field('duration', 'duration_value', { list: 'SelectionTaskDuration', shown: () => withDuration }),
      field('dueDate', 'due_datetime', { kind: 'day of time' }),
      field('description', 'description', { kind: 'long' }),
      field('notes', 'notes', {
        kind: 'long',
        // Empty notes are hidden while reading an unfinished task, but appear once it is completed
        // or being edited.
        shown: ({ notes, status_id }, isEditing) => isEditing || !!notes || status_id === TaskStatus.COMPLETED,
      }),
    ],
  },
  {
    title: 'common.systemInformation',
    fields: [
      field('startDateAndTime', 'start_datetime', {
        kind: 'time',
        locked: true,
        // Left out until the task has a start time, so no empty locked row is shown.
        shown: ({ start_datetime }) => !!start_datetime,
      }),
      field('completionDateAndTime', 'completion_datetime', {
        kind: 'time',
        locked: true,
        shown: ({ completion_datetime }) => !!completion_datetime,
      }),
      field('parentTask', 'parent_task_subject', { locked: true }),
      ...WRITTEN_FIELDS,
    ],
  },
];
