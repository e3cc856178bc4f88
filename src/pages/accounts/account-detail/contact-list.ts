/*
 * Describes the contacts of an account as a list. Opening and adding both navigate to the same
 * contact page and differ only in the query parameters: a stored contact goes as its address, a
 * new one as prefilled values together with a flag for editing. The services are injected on the
 * call, which therefore needs an injection context.
 */
import { inject } from '@angular/core';
import { Router } from '@angular/router';
import type { Account } from '../../../database/entities/accounts/account';
import { ContactStatus, type Contact } from '../../../database/entities/contacts/contact';
import { AccountContactService } from '../../../services/contacts/account-contact.service';
import { StandardListService } from '../../../services/system/standard-list.service';
import { Permission } from '../../../session/permission';
import type { RelatedList } from '../../../shared/lists/related-list.component';
import { recordAddress } from '../../../shared/pages/record-address';

/** The contacts of an account. */
export function contactList(): RelatedList<Account, Contact> {
  const router = inject(Router);
  const service = inject(AccountContactService);
  const standardLists = inject(StandardListService);
  // Inside the object below, `open(...)` means this function and not the property of the same
  // name, so the property does not call itself.
  const open = (queryParams: object) => router.navigate(['/contacts/detail'], { queryParams });

  return {
    title: 'contacts.label',
    empty: 'contacts.message.info.noContacts',
    permission: Permission.SHOW_CONTACTS_DETAILS_ON_ACCOUNT_DETAIL_PAGE_QUORVANE_APP,
    readPermission: Permission.READ_CONTACTS,
    columns: [
      { label: 'contacts.form.fullname', width: 4, value: ({ full_name }) => full_name },
      {
        label: 'contacts.form.managementLevel',
        width: 4,
        value: ({ management_level_value }) => management_level_value,
      },
      { label: 'contacts.form.parentAccount', width: 4, value: ({ account_name }) => account_name, wideOnly: true },
      { label: 'contacts.form.departament', width: 3, value: ({ role_value }) => role_value, phone: 'end' },
      { label: 'contacts.form.phone', width: 4, value: ({ phone }) => phone, line: 'whole', phone: 'detail' },
      { label: 'contacts.form.email', width: 5, value: ({ email }) => email },
    ],
    service,
    // A null id means there is nothing to look contacts up by, so no query is made.
    read: async ({ id }) => (id === null ? [] : service.findLocalAccountContacts(id)),
    open: (contact) => open({ contact: recordAddress(contact) }),
    add: async (account) => {
      // Only the status text is looked up, from the local rows. If it is not found, the value is
      // undefined and JSON.stringify leaves status_value out, while status_id is still passed.
      const status = await standardLists.findOneLocalP({ id: ContactStatus.ACTIVE });
      const contact = {
        account_id: account.id,
        account_name: account.account_full_name,
        status_id: ContactStatus.ACTIVE,
        status_value: status?.value,
      };
      // Query parameters are text, so the values travel as JSON. Account 7 called 'Painter' gives
      // account_id 7 and account_name 'Painter', the latter taken from account_full_name.
      return open({ contact: JSON.stringify(contact), editableMode: true });
    },
  };
}
