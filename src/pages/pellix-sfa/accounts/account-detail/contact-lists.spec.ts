/*
 * Runs both contact lists against the same stubbed contacts and compares what they return and how
 * often they warn. The three cases have no order handler, exactly one, and two.
 */
import { runInInjectionContext } from '@angular/core';
import { expect, it, vi } from 'vitest';
import { createInjector } from '../../../../../testing/injector';
import { platformProviders } from '../../../../../testing/platform';
import { UtilityService } from '../../../../core/utility.service';
import type { Account } from '../../../../database/entities/accounts/account';
import { ContactUsage } from '../../../../database/entities/contacts/contact';
import { AccountContactService } from '../../../../services/contacts/account-contact.service';
import { contactList, orderHandlerList } from './contact-lists';

const other = { uuid: 'other', type_id: null };
const ann = { uuid: 'ann', type_id: ContactUsage.TYPE_EMAIL };
const bob = { uuid: 'bob', type_id: ContactUsage.TYPE_EMAIL };

it.each([
  { contacts: [other], handlers: [], warnings: 0 },
  { contacts: [other, ann], handlers: [ann], warnings: 0 },
  { contacts: [ann, bob], handlers: [], warnings: 1 },
])('of $contacts.length contacts $handlers.length handles the orders', async ({ contacts, handlers, warnings }) => {
  const presentI18nToast = vi.fn();
  const app = createInjector([
    ...platformProviders(),
    { provide: AccountContactService, useValue: { findLocalAccountContacts: async () => contacts } },
    { provide: UtilityService, useValue: { endNotices: vi.fn(), presentI18nToast } },
  ]);
  // Both factories call inject(), so each is built inside the injector. The read functions use
  // nothing of the account but its id, so a bare object is enough.
  const read = (list: typeof contactList) => runInInjectionContext(app, list).read({ id: 1 } as Account);
  expect(await read(contactList)).toEqual(contacts);
  expect(await read(orderHandlerList)).toEqual(handlers);
  // Counted after both reads, so two handlers must give one toast in total: the list of order
  // handlers stays silent about the same contacts.
  expect(presentI18nToast).toHaveBeenCalledTimes(warnings);
});
