/*
 * Checks which delivery addresses the modal offers in its two uses: by given address ids, where
 * deleted ones are included, and by account, where they are left out. The rows are stored on a
 * test device, and the list of the modal is read without rendering it.
 */
import { DOCUMENT, ElementRef, runInInjectionContext } from '@angular/core';
import { expect, it } from 'vitest';
import { createBackend } from '../../../../../dev-server/backend';
import { Device } from '../../../../../testing/device';
import { keepHere, SENT } from '../../../../../testing/local-rows';
import type { Address } from '../../../../database/entities/accounts/address';
import { AuthenticatedUserService } from '../../../../session/authenticated-user.service';
import type { PagedList } from '../../../../shared/lists/paged-list';
import { SelectShipToModal } from './select-ship-to.modal';

it('finds orders by an address that was deleted since, but sends no new one there', async () => {
  // The modal is created without a page around it, so simple objects stand in for the document and
  // its element.
  const device = new Device(createBackend({ empty: true }), [
    { provide: DOCUMENT, useValue: new EventTarget() },
    { provide: ElementRef, useValue: { nativeElement: {} } },
  ]);
  const app = await device.logIn('rep.sfa');
  const user = await app.get(AuthenticatedUserService).getAuthenticatedUserP();
  // The account belongs to the logged-in user, whose id is known only after the login.
  await keepHere(app, 'accounts', [{ id: 5, owner_id: user!.id }]);
  // Both addresses share the account and the main mark, so apart from id and name only the
  // deletion tells them apart.
  const main = { account_id: 5, main_address: 1 };
  await keepHere(app, 'addresses', [
    { id: 1, address: 'Old Street', deleted_at: SENT.created_at, ...main },
    { id: 2, address: 'New Street', ...main },
  ]);
  const offered = async (inputs: { accountId?: number; addressIds?: number[] }) => {
    const modal = runInInjectionContext(app, () => new SelectShipToModal());
    // No template sets the inputs here, so they are replaced by functions that return the wanted
    // values. This has to happen before the list is entered, which is when it reads them.
    Object.assign(modal, { accountId: () => inputs.accountId, addressIds: () => inputs.addressIds ?? [] });
    const { list } = modal as unknown as { list: PagedList<Address> };
    await list.enter();
    return list.rows().map(({ address }) => address);
  };
  // The deleted address is found by its id. New Street comes first although its id is higher, so
  // the rows are not in the order of the ids.
  expect(await offered({ addressIds: [1, 2] })).toEqual(['New Street', 'Old Street']);
  // For the same account without ids, only the address that still exists is offered.
  expect(await offered({ accountId: 5 })).toEqual(['New Street']);
  await device.end();
});
