/*
 * Tests the base page through a small subclass whose `reload` stands for reading the record.
 * Pickers run against a fake modal controller, and synchronisation news is published by hand on
 * the events service. The rule for editing during a synchronisation is a plain function and needs
 * no page.
 */
import { runInInjectionContext } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { expect, it, vi } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { platformProviders } from '../../../testing/platform';
import { EventsService } from '../../core/events.service';
import { BaseDetailPage, isEditableDuring } from './base-detail.page';

class Page extends BaseDetailPage {
  readonly reload = vi.fn();

  override ionViewWillEnter(): void {
    super.ionViewWillEnter();
    this.reload();
  }
}

/** A modal that closes at once with this result. */
function open(result?: object) {
  const modal = { present: async () => undefined, onDidDismiss: async () => ({ data: result }) };
  const create = vi.fn(async (_: object) => modal);
  const injector = createInjector([...platformProviders(), { provide: ModalController, useValue: { create } }]);
  const page = runInInjectionContext(injector, () => new Page());
  return { page, create, events: injector.get(EventsService) };
}

// An update calls `ionViewWillEnter` again, which would subscribe once more each time if the open
// subscription were not checked first. Of the three events before the page is destroyed, the one
// with `updateView: false` is skipped, which leaves two reloads.
it('reloads once for each finished synchronisation, however often it was entered, until it is destroyed', () => {
  const { page, events } = open();
  for (let i = 0; i < 3; i++) page.ionViewWillEnter();
  // Entering reloads too, so those three calls are dropped before the events are counted.
  page.reload.mockClear();
  events.publish('view:update', { sync_type: 'full-sync' });
  events.publish('view:update', { updateView: false });
  events.publish('view:update');
  expect(page.reload).toHaveBeenCalledTimes(2);
  page.ngOnDestroy();
  events.publish('view:update');
  expect(page.reload).toHaveBeenCalledTimes(2);
});

it('copies a standard-list choice under its prefix, and nothing when there was none', async () => {
  const item = { id: 350003, uuid: 'u', type: 'SelectionTasksStatus', value: 'Done', i18n_key: 'key', table: 'x' };
  const target = { merge: vi.fn() };
  const asked = { type: item.type, title: 'tasks.form.status' };
  await open().page.onListItemStdListItemSelect(asked, 'status', target);
  expect(target.merge).not.toHaveBeenCalled();

  const { page, create } = open(item);
  await page.onListItemStdListItemSelect(asked, 'status', target);
  expect(create.mock.calls[0][0]).toMatchObject({ componentProps: asked });
  // `table` is missing here on purpose: just five fields of the item are copied, each under the
  // prefix.
  expect(target.merge.mock.calls).toEqual([
    [{ status_id: 350003, status_uuid: 'u', status_type: item.type, status_value: 'Done', status_i18n_key: 'key' }],
  ]);
});

// The model is visit "a". A full synchronisation blocks it, and so does sending "a" itself.
// Sending visit "b" leaves it free, but sending a task does not, since the record being sent must
// be of the same table.
it.each([
  [{}, true],
  [{ is_syncing: true, type: 'full-sync' }, false],
  [{ is_syncing: true, type: 'single-sync', entity_being_synced: { uuid: 'a', table: 'visits' } }, false],
  [{ is_syncing: true, type: 'single-sync', entity_being_synced: { uuid: 'b', table: 'visits' } }, true],
  [{ is_syncing: true, type: 'single-sync', entity_being_synced: { uuid: 'b', table: 'tasks' } }, false],
])('during %o a visit may be edited: %s', (information, editable) => {
  expect(isEditableDuring(information, { uuid: 'a', table: 'visits' })).toBe(editable);
});
