/*
 * Checks `SingleModal` against a fake controller that keeps the ids of the open windows in a list,
 * in the order they were presented. The cases call `open` and `close`, let the promises run out
 * with `settle`, and compare that list.
 */
import type { ModalController } from '@ionic/angular';
import { expect, it } from 'vitest';
import { SingleModal } from './single-modal';

function modals() {
  const open: string[] = [];
  const create = async ({ id }: { id?: string }) => {
    let end = () => {};
    const dismissed = new Promise<void>((resolve) => (end = resolve));
    return {
      present: async () => void open.push(id!),
      dismiss: async () => {
        open.splice(open.indexOf(id!), 1);
        end();
      },
      onDidDismiss: () => dismissed,
    };
  };
  return { open, controller: { create } as unknown as ModalController };
}

/**
 * A timer fires after the pending promise callbacks, so the chain from creating to presenting or
 * dismissing has run through by then.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));
const window = (id: string) => async () => ({ component: 'div', id });

it('opens one window however often it is asked, and closes only that', async () => {
  const { open, controller } = modals();
  const first = new SingleModal(controller);
  new SingleModal(controller).open(window('another'));
  first.open(window('one'));
  first.open(window('two'));
  await settle();
  expect(open).toEqual(['another', 'one']);
  first.close();
  await settle();
  // The dismissal has already cleared `current`, so this second call finds nothing to close and
  // leaves "another" alone.
  first.close();
  expect(open).toEqual(['another']);
  first.open(window('three'));
  await settle();
  expect(open).toEqual(['another', 'three']);
});

it('closes a window that was still on its way', async () => {
  const { open, controller } = modals();
  const modal = new SingleModal(controller);
  modal.open(window('one'));
  modal.close();
  await settle();
  expect(open).toEqual([]);
});
