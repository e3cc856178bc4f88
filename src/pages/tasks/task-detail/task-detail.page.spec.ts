import { runInInjectionContext, type Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere, localTable } from '../../../../testing/local-rows';
import { EventsService } from '../../../core/events.service';
import { TaskStatus, type Task } from '../../../database/entities/tasks/task';
import { modelType } from '../../../services/system/model-type';
import type { RecordEditor } from '../../../shared/pages/record-editor';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { TaskDetailPage } from './task-detail.page';

const askText = vi.fn<() => Promise<string | undefined>>();
const published = vi.fn();

let device: Device;
let app: Injector;
let page: { editor: RecordEditor<Task>; start(): Promise<void>; finish(): Promise<void> };

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  published.mockReset();
  device = new Device(createBackend({ empty: true }), [{ provide: ConfirmService, useValue: { askText } }]);
  app = await device.logIn('rep.quorvane');
  app.get(EventsService).subscribe('tasks:changed', published);
  await keepHere(app, 'std_list_items', [
    { id: TaskStatus.PLANNED, uuid: 'planned', type: 'SelectionVisitsStatus', value: 'Planned' },
    { id: TaskStatus.IN_PROGRESS, uuid: 'running', type: 'SelectionVisitsStatus', value: 'In Progress' },
  ]);
  // An account and a visit may have the same id.
  await keepHere(app, 'accounts', [{ id: 1, name: 'Painter' }]);
  await keepHere(app, 'visits', [{ id: 1 }]);
  await keepHere(app, 'calendar_events', [{ id: 9, eventable_id: 1, subject: 'Demonstration' }]);
  const values = { taskable_type: modelType('Account'), taskable_id: 1, status_id: TaskStatus.PLANNED };
  await keepHere(app, 'tasks', [{ uuid: 'task', id: 5, subject: 'Call', notes: 'Ask for Ann', ...values }]);
  page = runInInjectionContext(app, () => new TaskDetailPage()) as never;
  Object.assign(page, { task: () => JSON.stringify({ uuid: 'task' }) });
  await vi.waitFor(() => expect(page.editor.state()).toBe('ready'));
});
afterEach(() => device.end());

const stored = async () => (await localTable(app, 'tasks').findOne({ uuid: 'task' })) as unknown as Task;

it('starts a task without saving what is typed, and shows its new status', async () => {
  expect(page.editor.record()).toMatchObject({ account_linked_name: 'Painter', calendar_event_subject: null });
  page.editor.edit();
  page.editor.merge({ subject: 'Call again', status_id: TaskStatus.PLANNED, status_value: 'Planned' });
  await page.start();
  expect(await stored()).toMatchObject({ subject: 'Call', status_id: TaskStatus.IN_PROGRESS });
  expect((await stored()).start_datetime).toBeTruthy();
  expect(page.editor.record()).toMatchObject({ subject: 'Call again', status_value: 'In Progress' });
  expect(published).not.toHaveBeenCalled();
});

it.each([
  { typed: undefined, status_id: TaskStatus.PLANNED, notes: 'Ask for Ann' },
  { typed: ' ', status_id: TaskStatus.COMPLETED, notes: 'Ask for Ann' },
  { typed: 'Done', status_id: TaskStatus.COMPLETED, notes: 'Done' },
])('finishes a task with the notes "$typed"', async ({ typed, ...expected }) => {
  askText.mockResolvedValue(typed);
  await page.finish();
  expect(await stored()).toMatchObject(expected);
  expect(published).toHaveBeenCalledTimes(typed === undefined ? 0 : 1);
});
