/*
 * Shows a contact and lets it be edited, be it a stored one or a new one begun from values in the
 * address. An effect reads both inputs and passes them to open, which fills the editor and then
 * may switch it to editing. After a save the editor calls back into tellOf, which announces the
 * contact and gives a new one its lasting address.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject, input, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { EventsService } from '../../../core/events.service';
import type { Contact } from '../../../database/entities/contacts/contact';
import { AccountContactService, CONTACT_RELATIONS } from '../../../services/contacts/account-contact.service';
import { addressedRecord, recordAddress } from '../../../shared/pages/record-address';
import { RecordCardsComponent } from '../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../shared/pages/record-editor';
import { RecordPageComponent } from '../../../shared/pages/record-page.component';
import { numberedName } from '../../../shared/pages/record-texts';
import { CONTACT_CARDS } from './contact-cards';

@Component({
  selector: 'page-contact-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [RecordCardsComponent, RecordPageComponent],
  template: `<app-record-page title="contacts.detail" [editor]="editor" [name]="name()">
    <app-record-cards [editor]="editor" [cards]="cards" />
  </app-record-page>`,
})
export class ContactDetailPage {
  private readonly events = inject(EventsService);
  private readonly router = inject(Router);

  /** The record to show, as the address names it: a stored one, or the first values of a new one. */
  readonly contact = input<string>();
  /** "true" opens it for editing. */
  readonly editableMode = input<string>();

  protected readonly editor = recordEditor({
    service: inject(AccountContactService),
    relations: CONTACT_RELATIONS,
    required: ['first_name', 'last_name', 'language_id', 'account_id'],
    // Rebuilds full_name when either part has changed: 'Ann' and 'Lee' give 'Ann Lee'. The middle
    // name is left out. With other changes the empty object leaves full_name as it was.
    derive: ({ first_name, last_name }, changed) =>
      changed.has('first_name') || changed.has('last_name') ? { full_name: `${first_name} ${last_name}` } : {},
    messages: { saved: 'contacts.message.info.saveSucceed', incomplete: 'contacts.message.info.validate' },
    saved: (contact) => this.tellOf(contact),
  });
  protected readonly cards = CONTACT_CARDS;
  protected readonly name = computed(() => {
    const contact = this.editor.record();
    return contact && numberedName(contact.full_name, contact);
  });

  constructor() {
    // Both inputs are read before untracked, so a new value of either one opens the record again,
    // while signals read within open do not.
    effect(() => {
      const contact = addressedRecord(this.contact());
      const editable = this.editableMode() === 'true';
      untracked(() => void this.open(contact, editable));
    });
  }

  private async open(contact: Partial<Contact>, editable: boolean): Promise<void> {
    const { uuid, account_id, account_name, status_id, status_value } = contact;
    if (uuid) {
      await this.editor.load(uuid);
    } else {
      // Takes just these four values from the address; others it may carry are dropped.
      this.editor.create({ account_id, account_name, status_id, status_value });
      this.editor.cancel();
    }
    // Stands after both branches, and load is awaited, so editing starts once the record has been
    // read.
    if (editable) this.editor.edit();
  }

  private tellOf(contact: Contact): void {
    this.events.publish('contact:saved', contact);
    // An address with a uuid already finds the contact. A navigation under way is left alone,
    // since starting another would cancel it.
    if (addressedRecord(this.contact()).uuid || this.router.currentNavigation()) return;
    // A reload must find the new contact, not begin another.
    void this.router.navigate([], { queryParams: { contact: recordAddress(contact) }, replaceUrl: true });
  }
}
