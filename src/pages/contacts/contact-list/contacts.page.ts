/*
 * Lists the contacts that are not deleted, sorted by full name and searchable by id and full name.
 * The paged list reads the rows through the contact service, and the column table says how a row
 * is drawn. Opening a row leads to the detail page, with the contact's address as a query
 * parameter.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { ContactStatus, type Contact } from '../../../database/entities/contacts/contact';
import { NOT_DELETED } from '../../../database/where-query';
import { AccountContactService, CONTACT_RELATIONS } from '../../../services/contacts/account-contact.service';
import type { ListColumn } from '../../../shared/lists/list-column';
import { pagedList } from '../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../shared/lists/paged-list.component';
import { recordAddress } from '../../../shared/pages/record-address';
import { PageComponent } from '../../../shared/ui/page.component';

/**
 * Kept outside the class, as the entries are pure functions of a row and need nothing from the
 * page.
 */
const COLUMNS: ListColumn<Contact>[] = [
  {
    label: 'contacts.form.name',
    width: 5,
    value: ({ full_name }) => full_name,
    note: ({ account_name }) => account_name,
  },
  { label: 'contacts.form.initials', width: 1.4, value: ({ initials }) => initials, wideOnly: true },
  { label: 'contacts.form.title', width: 1.2, value: ({ title }) => title, wideOnly: true },
  { label: 'contacts.form.jobTitle', width: 3, value: ({ job_title }) => job_title },
  { label: 'contacts.form.phone', width: 3, value: ({ phone }) => phone, line: 'whole', phone: 'detail' },
  { label: 'contacts.form.mobile', width: 3, value: ({ mobile }) => mobile, line: 'whole', wideOnly: true },
  { label: 'contacts.form.email', width: 5, value: ({ email }) => email },
  {
    label: 'contacts.form.status',
    width: 2,
    value: ({ status_value }) => status_value,
    // Any status other than ACTIVE, a missing one included, gets the tone 'open'.
    tone: ({ status_id }) => (status_id === ContactStatus.ACTIVE ? 'good' : 'open'),
  },
];

@Component({
  selector: 'page-contacts',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [PagedListComponent, PageComponent],
  template: `<app-page title="contacts.label" [count]="list.total()">
    <app-paged-list
      empty="contacts.message.info.noContacts"
      loadingMore="contacts.message.info.loadingMore"
      [list]="list"
      [columns]="columns"
      [open]="open"
    />
  </app-page>`,
})
export class ContactsPage {
  private readonly router = inject(Router);

  protected readonly columns = COLUMNS;
  /**
   * The relations are the same CONTACT_RELATIONS the detail page loads with, so a change to them
   * affects both pages.
   */
  protected readonly list = pagedList({
    service: inject(AccountContactService),
    where: {
      condition: 'AND',
      rules: [NOT_DELETED],
      orderBy: { sort: 'full_name' },
    },
    relations: CONTACT_RELATIONS,
    searchColumns: ['id', 'full_name'],
  });

  /**
   * An arrow function held in a field, because the template passes it on as a value: a plain
   * method would lose its this, and with it the router.
   */
  protected readonly open = (contact: Contact) =>
    this.router.navigate(['/contacts/detail'], { queryParams: { contact: recordAddress(contact) } });
}
