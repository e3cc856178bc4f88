/*
 * Lets a user choose contacts of one account in a list modal. The list and its columns come from a
 * query on the account contact service, the selection starts from the contacts passed in, and the
 * template hands both to the shared list component. What that component emits when it closes goes
 * on to close as the result.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { Contact } from '../../database/entities/contacts/contact';
import { AccountContactService } from '../../services/contacts/account-contact.service';
import { selectMany } from '../lists/selection';
import { ListModalComponent } from '../pickers/list-modal.component';
import { namesOf } from '../pickers/names-of';
import { closeOwnModal } from '../pickers/own-modal';

export type NamedContact = Pick<Contact, 'id' | 'full_name'>;

/** The contacts of one account. One that the back end does not have yet cannot take part in a visit. */
@Component({
  selector: 'app-contacts-selector',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="addAttendeesTALU.selectContactsPopup.label"
    searchHint="addAttendeesTALU.selectContactsPopup.searchContact"
    empty="addAttendeesTALU.selectContactsPopup.noContactsFound"
    [list]="names.list"
    [columns]="names.columns"
    [selection]="selection"
    (closed)="close($event)"
  />`,
})
export class ContactsSelectorModal {
  readonly accountId = input.required<number | null>();
  readonly chosen = input<NamedContact[]>([]);
  readonly close = closeOwnModal<NamedContact[]>();

  protected readonly selection = selectMany<NamedContact>(() => this.chosen());
  protected readonly names = namesOf<NamedContact>(inject(AccountContactService), {
    name: 'full_name',
    // A function, because the required account input has no value yet while the fields are
    // initialised, and reading it then would throw. Without an account the rule compares
    // account_id with 0 instead of null.
    rules: () => [
      { property: 'id', operator: '!=', value: null },
      { property: 'account_id', operator: '=', value: this.accountId() ?? 0 },
    ],
  });
}
