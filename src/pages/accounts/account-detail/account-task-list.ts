import type { Account } from '../../../database/entities/accounts/account';
import type { Task } from '../../../database/entities/tasks/task';
import { Permission } from '../../../session/permission';
import type { RelatedList } from '../../../shared/lists/related-list.component';
import { taskList } from '../../../shared/tasks/task-list';

/** The tasks of an account. */
export const accountTaskList = (): RelatedList<Account, Task> => ({
  ...taskList('Account'),
  permission: Permission.SHOW_TASKS_ON_ACCOUNT_DETAIL_PAGE_QUORVANE_APP,
  readPermission: Permission.READ_TASKS,
});
