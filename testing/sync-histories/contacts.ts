/*
 * Tells a history how to work with contacts: one table whose `phone` holds the mark, and one
 * service that serves both as reader of the table and as sender of single records.
 */
import { Injectable } from '@angular/core';
import { Contact } from '../../src/database/entities/contacts/contact';
import { BaseRemoteModelService } from '../../src/sync/base-remote-model.service';
import type { Subject } from './subject';

/** Small pages, so that rows move between them. */
@Injectable({ providedIn: 'root' })
class Contacts extends BaseRemoteModelService<Contact> {
  readonly modelType = Contact;
  readonly tableAlias = 'contact';
  readonly modelApiPath = 'contacts';
  readonly modelStorageKey = 'contacts';
  /**
   * The six contacts that a history starts with already fill one page and half of another.
   */
  override readonly limit = 4;
}

const contact = (mark: number) => ({
  first_name: 'New',
  last_name: 'Person',
  account_id: 1,
  language_id: 1,
  phone: String(mark),
});

/** Records that stand alone. */
export const CONTACTS: Subject = {
  parts: [{ table: 'contacts', column: 'phone' }],
  services: [Contacts],
  sender: Contacts,
  change: 'PATCH',
  create: (app, mark) => app.get(Contacts).upsertLocalP(contact(mark)),
  createThere: (data, mark) => void data.insert('contacts', contact(mark)),
};
