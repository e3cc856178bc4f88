/*
 * Presents a form for a new task in a modal. On start it creates a draft that belongs to the given
 * account or visit and is filled in with the current user; the record cards then edit that draft
 * through the shared editor. Saving closes the modal with the task as its result, while closing it
 * by hand gives no result.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, type OnInit } from '@angular/core';
import { LoggerService } from '../../core/logger.service';
import { TaskStatus, type Task } from '../../database/entities/tasks/task';
import { UserBusinessArea } from '../../database/entities/users/user';
import { modelType } from '../../services/system/model-type';
import { REQUIRED_OF_TASK, TaskService } from '../../services/tasks/task.service';
import { CurrentUser } from '../../session/current-user';
import { RecordCardsComponent } from '../pages/record-cards.component';
import { recordEditor } from '../pages/record-editor';
import type { RecordCard } from '../pages/record-field';
import { closeOwnModal } from '../pickers/own-modal';
import { UserSelectListModal } from '../pickers/user-select-list-modal.component';
import { FormModalComponent } from '../ui/form-modal.component';

/** Plans a task for an account or a visit, and gives it back once it is saved. */
@Component({
  selector: 'page-new-task',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, RecordCardsComponent],
  template: `<app-form-modal title="tasks.create" [form]="editor" (closed)="close()">
    <app-record-cards [editor]="editor" [cards]="cards()" />
  </app-form-modal>`,
})
export class NewTaskModal implements OnInit {
  private readonly logger = inject(LoggerService);
  private readonly me = inject(CurrentUser);

  /** Ids of the back end. With both, the task belongs to the account. */
  readonly accountId = input<number | null>();
  /**
   * Looked at only when there is no `accountId`.
   */
  readonly visitId = input<number | null>();
  readonly close = closeOwnModal<Task>();

  protected readonly editor = recordEditor({
    service: inject(TaskService),
    alwaysEdited: true,
    required: REQUIRED_OF_TASK,
    messages: { saved: 'tasks.message.info.createSucceed', incomplete: 'tasks.message.info.validate' },
    // An arrow function, so that the caller of `NewTaskModal` receives the saved task through the
    // same `close` that the template calls without one.
    saved: (task) => this.close(task),
  });
  /**
   * Computed, so the cards follow when the user's business area becomes known or changes.
   */
  protected readonly cards = computed((): RecordCard<Task>[] => {
    const isCoatings = this.me.user()?.business_area === UserBusinessArea.COATINGS;
    return [
      {
        fields: [
          {
            label: 'tasks.form.owner',
            name: 'owner_fullname',
            column: 'owner_id',
            // The draft starts with the current user as owner; here another one can be picked. The
            // name is what the field shows, the id is kept in `owner_id`.
            pick: (pickers) => pickers.open(UserSelectListModal),
          },
          { label: 'tasks.form.subject', name: 'subject' },
          { label: 'tasks.form.category', name: 'category_value', list: 'SelectionTasksCategory' },
          { label: 'tasks.form.priority', name: 'priority_value', list: 'SelectionTasksPriority' },
          {
            label: 'tasks.form.duration',
            name: 'duration_value',
            list: 'SelectionTaskDuration',
            // Only users of the coatings area see the duration.
            shown: () => isCoatings,
          },
          { label: 'tasks.form.dueDate', name: 'due_datetime', kind: 'time' },
          { label: 'tasks.form.description', name: 'description', kind: 'long' },
        ],
      },
    ];
  });

  /**
   * The draft cannot be created in the constructor, because the ids arrive as inputs and are set
   * only after it has run.
   */
  ngOnInit(): void {
    // May be undefined when no user is loaded; the owner and creator are then left undefined.
    const user = this.me.user();
    this.editor.create({
      ...this.owner(),
      owner_id: user?.id,
      owner_fullname: user?.fullname,
      created_by_id: user?.id,
      completion_percentage: 0,
      status_id: TaskStatus.PLANNED,
      // Which account it is for is told by `taskable_id`.
      account_id: 0,
      project_id: 0,
    });
  }

  /**
   * Gives the pair of fields that ties the task to its record: the id, and the type that says
   * which kind of record the id belongs to. An id of 0 counts as none.
   */
  private owner() {
    if (this.accountId()) return { taskable_id: this.accountId(), taskable_type: modelType('Account') };
    if (this.visitId()) return { taskable_id: this.visitId(), taskable_type: modelType('Visit') };
    const message = 'You have to inform a visit or account id in order to create a task';
    // Logging is not waited for, since `ngOnInit` goes on synchronously. The empty object lets the
    // spread in `create` work without adding an owner.
    void this.logger.error(message, { section: 'new-task' });
    return {};
  }
}
