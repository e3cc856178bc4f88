/*
 * Builds two related lists from the same local contacts of an account: one with all of them, and
 * one with the single contact that handles its orders. Both decide who is a handler with the same
 * filter, so they can't disagree. Each factory injects its services at once and must therefore run
 * in an injection context.
 */
import { inject } from '@angular/core';
import { UtilityService } from '../../../../core/utility.service';
import type { Account } from '../../../../database/entities/accounts/account';
import { ContactUsage, type Contact } from '../../../../database/entities/contacts/contact';
import { AccountContactService } from '../../../../services/contacts/account-contact.service';
import { Permission } from '../../../../session/permission';
import { nameColumn } from '../../../../shared/lists/list-column';
import type { RelatedList } from '../../../../shared/lists/related-list.component';

/**
 * A contact is an order handler by its type alone; one whose type_id is null is not.
 */
const handlersAmong = (contacts: Contact[]) => contacts.filter(({ type_id }) => type_id === ContactUsage.TYPE_EMAIL);

/** Everybody who works at an account. Tells where it is not clear who handles its orders. */
export function contactList(): RelatedList<Account, Contact> {
  const service = inject(AccountContactService);
  const utility = inject(UtilityService);

  return {
    title: 'accountDetail.contacts',
    empty: 'contacts.message.info.noContacts',
    columns: nameColumn(({ full_name }) => full_name),
    service,
    read: async ({ id }) => {
      const contacts = id === null ? [] : await service.findLocalAccountContacts(id);
      // Only this list warns, so a page that reads both lists shows the toast once. The contacts
      // are returned in either case.
      if (handlersAmong(contacts).length > 1) {
        utility.presentI18nToast({ key: 'contacts.message.info.tooManyOrderHandler', color: 'danger' });
      }
      return contacts;
    },
  };
}

/** Where the orders of an account are sent to. Of two it is neither. */
export function orderHandlerList(): RelatedList<Account, Contact> {
  const service = inject(AccountContactService);

  return {
    title: 'accountDetail.orderHandler',
    empty: 'contacts.message.info.noOrderHandler',
    permission: Permission.SHOW_ORDER_HANDLER_PELLIX_SFA_APP,
    columns: nameColumn(({ email }) => email),
    service,
    read: async ({ id }) => {
      const handlers = id === null ? [] : handlersAmong(await service.findLocalAccountContacts(id));
      // With handlers ann and bob the list is empty, because nothing here tells which of them is
      // meant; with ann alone it holds ann.
      return handlers.length === 1 ? handlers : [];
    },
  };
}
