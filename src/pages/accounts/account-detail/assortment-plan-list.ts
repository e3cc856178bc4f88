/*
 * Describes the assortment plans of an account as a list: its columns, how the rows are read, and
 * what happens on opening, adding and deleting. The services are injected as soon as the function
 * is called, so the call has to be made in an injection context, as the account page does in a
 * field initialiser. The callbacks run later and use the services captured here. Opening and
 * adding lead to the same modal, which tells them apart by its input: a plan's uuid or an
 * account's id.
 */
import { inject } from '@angular/core';
import { trashOutline } from 'ionicons/icons';
import { UtilityService } from '../../../core/utility.service';
import type { Account } from '../../../database/entities/accounts/account';
import type { AssortmentPlan } from '../../../database/entities/accounts/assortment-plan';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { ASSORTMENT_PLAN_RELATIONS, AssortmentPlanService } from '../../../services/accounts/assortment-plan.service';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import type { RelatedList } from '../../../shared/lists/related-list.component';
import { PickerService } from '../../../shared/pickers/picker.service';
import { singleAction } from '../../../shared/ui/single-action';
import { AssortmentPlanModal } from './assortment-plan.modal';

/** What an account is planned to buy, month by month. */
export function assortmentPlanList(): RelatedList<Account, AssortmentPlan> {
  const me = inject(CurrentUser);
  const pickers = inject(PickerService);
  const savedRecords = inject(SavedRecordsService);
  const service = inject(AssortmentPlanService);
  const utility = inject(UtilityService);

  // The steps wait for each other: if the deletion fails, nothing is sent and no toast appears. If
  // the sending fails, the plan is already deleted but the toast is still left out.
  const remove = singleAction(async (plan: AssortmentPlan) => {
    await service.deleteP(plan);
    // One that never left the device is gone without a trace.
    if (plan.synced_at) {
      await savedRecords.send({ table: service.getTableName(), uuid: plan.uuid }, 'with the synchronisation');
    }
    utility.presentI18nToast({ key: 'assortmentPlans.message.info.deleteSucceed' });
  }, 'assortment-plans');
  const edit = ({ uuid }: AssortmentPlan) => pickers.open(AssortmentPlanModal, { plan: uuid });

  return {
    title: 'assortmentPlans.label',
    empty: 'assortmentPlans.message.info.noAssortmentPlans',
    permission: Permission.SHOW_ASSORTMENT_PLANS_DETAILS_ON_ACCOUNT_DETAIL_PAGE_QUORVANE_APP,
    readPermission: Permission.READ_ASSORTMENT_PLANS,
    columns: [
      { label: 'assortmentPlans.form.productSegment', width: 4, value: ({ unit_type_name }) => unit_type_name },
      { label: 'assortmentPlans.form.totalVolume', width: 2, value: ({ total_volume }) => total_volume, phone: 'end' },
      { label: 'assortmentPlans.form.totalValue', width: 2, value: ({ total_value }) => total_value },
      {
        label: 'assortmentPlans.form.month',
        width: 3,
        // A month says nothing without its year, and a phone has room for one column.
        value: ({ month_value, year }) => [month_value, year].filter(Boolean).join(' '),
        phone: 'detail',
      },
    ],
    actions: [
      {
        label: 'assortmentPlans.delete',
        icon: trashOutline,
        run: (plan) => remove.start(plan),
        isOffered: () => me.may(Permission.DELETE_ASSORTMENT_PLANS_QUORVANE_APP),
      },
    ],
    service,
    // An account with a null id has nothing its plans could be matched by, so the answer is empty
    // without a query. Otherwise deleted_at: null keeps deleted plans out of the rows.
    read: async ({ id }) =>
      id === null ? [] : service.findLocalP({ account_id: id, deleted_at: null }, ASSORTMENT_PLAN_RELATIONS),
    // As a getter this asks for the permission each time `open` is read, not once when the list is
    // built. Without the permission there is no function at all.
    get open() {
      return me.may(Permission.UPDATE_ASSORTMENT_PLANS) ? edit : undefined;
    },
    add: ({ id }) => pickers.open(AssortmentPlanModal, { accountId: id }),
    addPermission: Permission.CREATE_ASSORTMENT_PLANS_QUORVANE_APP,
  };
}
