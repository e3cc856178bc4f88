import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { ContactStatus, type Contact } from '../../../database/entities/contacts/contact';
import type { WhereQuery } from '../../../database/where-query';
import { AccountContactService, CONTACT_RELATIONS } from '../../../services/contacts/account-contact.service';
import { PagedListComponent } from '../../../shared/lists/paged-list.component';
import { RowDirective } from '../../../shared/lists/row.directive';
import { BaseListPage } from '../../../shared/pages/base-list.page';
import { recordAddress } from '../../../shared/pages/record-address';
import { BadgeComponent } from '../../../shared/ui/badge.component';
import { PageComponent } from '../../../shared/ui/page.component';
import { RowComponent } from '../../../shared/ui/row.component';

@Component({
  selector: 'page-contacts',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [BadgeComponent, PagedListComponent, PageComponent, RowComponent, RowDirective],
  template: `<app-page title="contacts.label" [count]="total()">
    <app-paged-list
      widths="4 2? 2? 3 4 4? 6 2"
      empty="contacts.message.info.noContacts"
      loadingMore="contacts.message.info.loadingMore"
      [list]="list"
      [head]="columns"
    >
      <app-row *appRow="let contact of list" (tapped)="navigateToContact(contact)">
        <strong>{{ contact.full_name }}</strong>
        <span>{{ contact.initials }}</span>
        <span>{{ contact.title }}</span>
        <span detail>{{ contact.job_title }}</span>
        <span>{{ contact.phone }}</span>
        <span>{{ contact.mobile }}</span>
        <span>{{ contact.email }}</span>
        <span>
          @if (contact.status_value) {
            <app-badge [tone]="contact.status_id === active ? 'good' : 'open'">{{ contact.status_value }}</app-badge>
          }
        </span>
      </app-row>
    </app-paged-list>
  </app-page>`,
})
export class ContactsPage extends BaseListPage<Contact> {
  private readonly router = inject(Router);

  protected override readonly dataSetService = inject(AccountContactService);
  protected override relations = CONTACT_RELATIONS;
  protected override searchPropertyName = 'full_name';
  protected override whereQuery: WhereQuery = {
    condition: 'AND',
    rules: [{ property: 'deleted_at', operator: '=', value: null }],
    orderBy: { sort: 'full_name' },
  };

  protected readonly active = ContactStatus.ACTIVE;
  protected readonly columns = [
    'contacts.form.name',
    'contacts.form.initials',
    'contacts.form.title',
    'contacts.form.jobTitle',
    'contacts.form.phone',
    'contacts.form.mobile',
    'contacts.form.email',
    'contacts.form.status',
  ];

  protected navigateToContact(contact: Contact): void {
    void this.router.navigate(['/contacts/detail'], { queryParams: { contact: recordAddress(contact) } });
  }
}
