import { runInInjectionContext } from '@angular/core';
import { expect, it, vi } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere, SENT } from '../../../../../testing/local-rows';
import { VisitStatus } from '../../../../database/entities/visits/visit';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { CheckInPage } from './check-in.page';

it('opens a past visit whose store has gone to a colleague, and offers to move only stores of its user', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const windows = [ConfirmService, PickerService].map((provide) => ({ provide, useValue: {} }));
  const device = new Device(createBackend({ empty: true }), windows);
  const app = await device.logIn('stores.quorvane');
  await keepHere(app, 'accounts', [
    { id: 1, name: 'Mine' },
    { id: 2, name: 'Gone', deleted_at: SENT.created_at },
  ]);
  const visit = { status_id: VisitStatus.COMPLETED };
  await keepHere(app, 'visits', [1, 2].map((id) => ({ ...visit, id, uuid: `visit-${id}`, account_id: id }))); // prettier-ignore

  const open = async (uuid: string) => {
    const page = runInInjectionContext(app, () => new CheckInPage());
    Object.assign(page, { uuid: () => uuid });
    const screen = page as unknown as {
      opened: { value: () => { store: { name: string } } | undefined };
      showsPosition: () => boolean;
    };
    await vi.waitFor(() => expect(screen.opened.value()).toBeTruthy());
    return [screen.opened.value()!.store.name, screen.showsPosition()];
  };
  expect(await open('visit-1')).toEqual(['Mine', true]);
  expect(await open('visit-2')).toEqual(['Gone', false]);
  await device.end();
});
