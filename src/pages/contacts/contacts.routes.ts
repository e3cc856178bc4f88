/*
 * Opens the contact list at the empty path and one contact at 'detail'.
 */
import type { Routes } from '@angular/router';
import { ContactDetailPage } from './contact-detail/contact-detail.page';
import { ContactsPage } from './contact-list/contacts.page';

export const routes: Routes = [
  { path: '', component: ContactsPage },
  { path: 'detail', component: ContactDetailPage },
];
