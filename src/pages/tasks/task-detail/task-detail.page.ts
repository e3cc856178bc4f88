import { ChangeDetectionStrategy, Component, computed, effect, inject, input, untracked } from '@angular/core';
import { checkmarkCircleOutline, playCircleOutline } from 'ionicons/icons';
import { DateTimeHelper } from '../../../core/date-time-helper';
import { EventsService } from '../../../core/events.service';
import { TaskStatus } from '../../../database/entities/tasks/task';
import { UserBusinessArea } from '../../../database/entities/users/user';
import { REQUIRED_OF_TASK, TASK_RELATIONS, TaskService } from '../../../services/tasks/task.service';
import { CurrentUser } from '../../../session/current-user';
import { addressedRecord } from '../../../shared/pages/record-address';
import { RecordCardsComponent } from '../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../shared/pages/record-editor';
import { RecordPageComponent } from '../../../shared/pages/record-page.component';
import { numberedName } from '../../../shared/pages/record-texts';
import { ActionBarComponent } from '../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../shared/ui/action.component';
import { visitBadge } from '../../../shared/ui/approval-tone';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { taskCards } from './task-cards';

/** A task of an account or a visit, which its user changes, starts and finishes. */
@Component({
  selector: 'page-task-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ActionBarComponent, ActionComponent, RecordCardsComponent, RecordPageComponent],
  template: `<app-record-page title="tasks.detail" [editor]="editor" [name]="name()" [badge]="badge()">
    <app-record-cards [editor]="editor" [cards]="cards()" />
    @if (next(); as next) {
      <app-action-bar slot="footer">
        <app-action [label]="next.label" [icon]="next.icon" [disabled]="editor.isSaving()" (tapped)="next.run()" />
      </app-action-bar>
    }
  </app-record-page>`,
  styles: `
    app-action {
      --link: var(--good);
    }
  `,
})
export class TaskDetailPage {
  private readonly confirm = inject(ConfirmService);
  private readonly events = inject(EventsService);
  private readonly me = inject(CurrentUser);

  /** The record to show, as the address names it. */
  readonly task = input<string>();
  /** "true" opens it for editing. */
  readonly editableMode = input<string>();

  protected readonly editor = recordEditor({
    service: inject(TaskService),
    relations: TASK_RELATIONS,
    required: REQUIRED_OF_TASK,
    messages: { saved: 'tasks.message.info.saveSucceed', incomplete: 'tasks.message.info.validate' },
    saved: () => this.events.publish('tasks:changed'),
  });
  protected readonly cards = computed(() => taskCards(this.me.user()?.business_area === UserBusinessArea.COATINGS));
  protected readonly name = computed(() => {
    const task = this.editor.record();
    return task && numberedName(task.subject, task);
  });
  protected readonly badge = computed(() => visitBadge(this.editor.record()?.status_id));
  /** What brings the task on from its status. */
  protected readonly next = computed(() => {
    switch (this.editor.record()?.status_id) {
      case TaskStatus.PLANNED:
        return { label: 'tasks.startTask', icon: playCircleOutline, run: () => this.start() };
      case TaskStatus.IN_PROGRESS:
        return { label: 'tasks.finishTask', icon: checkmarkCircleOutline, run: () => this.finish() };
      default:
        return undefined;
    }
  });

  constructor() {
    effect(() => {
      const { uuid } = addressedRecord(this.task());
      const isEditable = this.editableMode() === 'true';
      untracked(async () => {
        await this.editor.load(uuid);
        if (isEditable) this.editor.edit();
      });
    });
  }

  protected async start(): Promise<void> {
    const start_datetime = DateTimeHelper.utcSqlDateTimeString();
    await this.editor.store({ status_id: TaskStatus.IN_PROGRESS, start_datetime });
  }

  /** Asks for closing notes. They replace those of the task; without any these stay. */
  protected async finish(): Promise<void> {
    const notes = await this.confirm.askText('tasks.finish', {
      label: 'tasks.form.notes',
      rows: 8,
      keptFor: this.editor.record()!.uuid,
    });
    if (notes === undefined) return;
    const isFinished = await this.editor.store({
      status_id: TaskStatus.COMPLETED,
      completion_datetime: DateTimeHelper.utcSqlDateTimeString(),
      ...(notes.trim() && { notes }),
    });
    if (isFinished) this.events.publish('tasks:changed');
  }
}
