/*
 * Describes the cases of an account as a list: its columns, which of them a phone or only a wide
 * screen shows, and where the rows come from. A row leads away to the case's own page, while
 * adding opens a modal on top of the account. The services are injected when the function is
 * called, so it needs an injection context; reading, opening and adding use them later.
 */
import { inject } from '@angular/core';
import { Router } from '@angular/router';
import type { Account } from '../../../database/entities/accounts/account';
import type { Case } from '../../../database/entities/cases/case';
import { CaseService } from '../../../services/cases/case.service';
import { Permission } from '../../../session/permission';
import type { RelatedList } from '../../../shared/lists/related-list.component';
import { recordAddress } from '../../../shared/pages/record-address';
import { PickerService } from '../../../shared/pickers/picker.service';
import { NewCaseModal } from './new-case.modal';

/** The open cases of an account. */
export function caseList(): RelatedList<Account, Case> {
  const pickers = inject(PickerService);
  const router = inject(Router);
  const service = inject(CaseService);

  return {
    title: 'cases.label',
    empty: 'cases.message.info.noCases',
    permission: Permission.SHOW_CASES_ON_ACCOUNT_DETAIL_PAGE_QUORVANE_APP,
    readPermission: Permission.READ_CASES,
    columns: [
      // First, since a phone keeps it: a new case has no id yet.
      { label: 'cases.form.summary', width: 4, value: ({ summary }) => summary },
      { label: 'cases.form.id', width: 2, value: ({ id }) => id, wideOnly: true },
      {
        label: 'cases.form.description',
        width: 4,
        value: ({ description }) => description,
        line: 'cut',
        phone: 'detail',
      },
      {
        label: 'cases.form.internalStatus',
        width: 2,
        value: ({ internal_status_value }) => internal_status_value,
        phone: 'end',
      },
      { label: 'cases.form.customerStatus', width: 2, value: ({ customer_status_value }) => customer_status_value },
      { label: 'cases.form.assignee', width: 3, value: ({ assigned_user_fullname }) => assigned_user_fullname },
      {
        label: 'cases.form.reporter',
        width: 3,
        value: ({ reporter_fullname }) => reporter_fullname,
        wideOnly: true,
      },
      { label: 'common.owner', width: 3, value: ({ owner_fullname }) => owner_fullname, wideOnly: true },
      { label: 'cases.form.source', width: 2, value: ({ source_value }) => source_value, wideOnly: true },
    ],
    service,
    // Cases are looked up by the account's id, so an account whose id is still null gets an empty
    // list without a query.
    read: async ({ id }) => (id === null ? [] : service.findLocalAccountCases(id)),
    // The row is turned into an address by recordAddress instead of passing its id, because a new
    // case has none yet and still has to be opened.
    open: (row) => router.navigate(['/case-detail'], { queryParams: { case: recordAddress(row) } }),
    // The modal gets the whole account, not just the id as with the assortment plans.
    add: (account) => pickers.open(NewCaseModal, { account }),
  };
}
