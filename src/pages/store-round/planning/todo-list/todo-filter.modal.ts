/*
 * Edits a copy of the filter it is given and closes with the changed filter as its result. The
 * incoming filter fills the form, saving hands the edited one to `close`, and closing the frame
 * calls `close` without a value, which the opener can tell from a new filter. The choice of owners
 * carries the approval permission and draws on a separately read list of people.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { UserService } from '../../../../services/users/user.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { liveRead } from '../../../../shared/lists/live-read';
import { editedCopy } from '../../../../shared/pages/edited-copy';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import type { RecordCard } from '../../../../shared/pages/record-field';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { FormModalComponent } from '../../../../shared/ui/form-modal.component';

export interface TodoFilter {
  /** Ids of owners as a JSON list; none asks for everybody. */
  users: string;
  /** The days of the last change. An empty one is no limit. */
  from: string;
  to: string;
}

/** Narrows the plans by their last change, and for a manager by their owners. */
@Component({
  selector: 'modal-todo-filter',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, RecordCardsComponent],
  template: `<app-form-modal title="common.filterBy" [form]="form" (closed)="close()">
    <app-record-cards [editor]="form" [cards]="cards" />
  </app-form-modal>`,
})
export class TodoFilterModal {
  private readonly me = inject(CurrentUser);
  private readonly userService = inject(UserService);

  readonly filter = input.required<TodoFilter>();
  readonly close = closeOwnModal<TodoFilter>();

  /**
   * The user comes first, followed by the people reported for him. He is filtered out of that
   * second part, so he is offered once even if the service names him too: user 7 with reports 7
   * and 9 gives 7, 9. Without a user just the reports remain.
   */
  private readonly team = liveRead({
    read: async () => {
      const me = this.me.user();
      const reports = await this.userService.getMinionList(me);
      return [...(me ? [me] : []), ...reports.filter(({ id }) => id !== me?.id)];
    },
    tables: ['users'],
  });
  protected readonly form = editedCopy<TodoFilter>({
    values: () => this.filter(),
    save: (filter) => this.close(filter),
  });
  protected readonly cards: RecordCard<TodoFilter>[] = [
    {
      fields: [
        {
          label: 'todoList.message.dialog.filterOptions.users',
          name: 'users',
          permission: Permission.VISIT_PLAN_APPROVAL_QUORVANE_APP,
          // Until the team has been read there is no value, and the field offers an empty list.
          choices: () => (this.team.value() ?? []).map(({ id, fullname }) => ({ value: id, text: fullname })),
          several: true,
          wide: true,
        },
        {
          label: 'todoList.message.dialog.filterOptions.from',
          name: 'from',
          kind: 'day',
          clearable: true,
          // Each day bounds the other, so that the period can't run backwards: with `to` on the
          // 10th, `from` gets the 10th as its maximum.
          between: ({ to }) => ({ max: to }),
        },
        {
          label: 'todoList.message.dialog.filterOptions.to',
          name: 'to',
          kind: 'day',
          clearable: true,
          between: ({ from }) => ({ min: from }),
        },
      ],
    },
  ];
}
