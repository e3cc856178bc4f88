import { Injectable } from '@angular/core';
import { Contact } from '../../database/entities/contacts/contact';
import { joinById } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { changedSince } from '../../sync/remote-query';
import { LOCAL_ACCOUNTS } from '../accounts/local-accounts';

/** The texts of its lists, the account and the users that a contact names. */
export const CONTACT_RELATIONS = [
  ...joinById('accounts', ['account']),
  ...joinById('std_list_items', ['status', 'smu', 'language', 'management_level', 'role']),
  ...joinById('users', ['owner', 'created_by', 'modified_by']),
];

@Injectable({ providedIn: 'root' })
export class AccountContactService extends BaseRemoteModelService<Contact> {
  readonly modelType = Contact;
  readonly tableAlias = 'contact';
  readonly modelApiPath = 'contacts';
  readonly modelStorageKey = 'account-contacts';
  override readonly limit = 500;
  protected override readonly isNamedElsewhere = true;

  protected override parents(): ParentRows {
    return LOCAL_ACCOUNTS;
  }

  protected override window(since: string) {
    return changedSince(since, 'account.updated_at');
  }

  protected override nameHere(): string {
    return "concat_ws(' ', t.first_name, t.last_name)";
  }

  /** The contacts of an account, with the texts of their lists and the names of their users. */
  async findLocalAccountContacts(accountId: number): Promise<Contact[]> {
    return this.findLocalP({ deleted_at: null, account_id: accountId }, CONTACT_RELATIONS);
  }
}
