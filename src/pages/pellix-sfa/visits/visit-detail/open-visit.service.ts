import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { VisitStatus, type Visit } from '../../../../database/entities/visits/visit';
import { VisitPlanStatus } from '../../../../database/entities/visits/visit-plan';
import { AccountProductClusterService } from '../../../../services/accounts/account-product-cluster.service';
import { DirectOrderService } from '../../../../services/orders/direct-order.service';
import { VisitAttendeeService, type VisitPerson } from '../../../../services/visits/visit-attendee.service';
import { ACCOUNT, LIVE_EVENT, PLAN, SEGMENTATION } from '../../../../services/visits/visit-joins';
import { VisitRepairs } from '../../../../services/visits/visit-repairs.service';
import { VisitLists } from '../../../../services/visits/visit-lists.service';
import { VisitService } from '../../../../services/visits/visit.service';

/** A visit with what the page tells of its account and its time. */
export type VisitAtAccount = Visit & {
  account_name2?: string | null;
  account_external_id?: string | null;
  account_sap_id?: string | null;
  account_general_email?: string | null;
  account_general_phone?: string | null;
  account_is_prospect?: number | null;
  calendar_event_is_all_day_event?: number | null;
  specifier_local_segmentation_three_i18n_key?: string | null;
  visit_plan_approval_status_id?: number | null;
};

export interface OpenVisit {
  visit: VisitAtAccount;
  /** Who takes part: first the users, then the contacts. */
  people: VisitPerson[];
  /** UTC times at the account; empty where there was none. */
  lastVisited: string;
  lastOrdered: string;
  /** When this visit checked last what the store has. */
  lastChecked: string;
}

/** What these rows say stands on the page of a visit. */
export const TABLES_OF_VISIT = [
  ...['visits', 'calendar_events', 'attendees', 'users', 'contacts', 'accounts', 'visit_plans', 'direct_orders'],
  'account_product_cluster',
];

/** Reads a visit with all that its page shows of it. */
@Injectable({ providedIn: 'root' })
export class OpenVisitService {
  private readonly attendees = inject(VisitAttendeeService);
  private readonly checks = inject(AccountProductClusterService);
  private readonly orders = inject(DirectOrderService);
  private readonly repairs = inject(VisitRepairs);
  private readonly visitLists = inject(VisitLists);
  private readonly visits = inject(VisitService);

  async read(uuid: string): Promise<OpenVisit | null> {
    let visit = await this.find(uuid);
    if (!visit) return null;
    if (visit.status_id === VisitStatus.DRAFT && visit.visit_plan_approval_status_id === VisitPlanStatus.APPROVED) {
      // The approval came, and the next synchronisation would draw the same conclusion.
      if ((await this.repairs.updateIncorrectDraftVisitsStatus()).length) visit = (await this.find(uuid)) ?? visit;
    }
    const { account_id, id } = visit;
    const [people, lastVisit, [lastOrder], lastChecked] = await Promise.all([
      this.attendees.findPeople([uuid]),
      account_id ? this.visitLists.findLatestByAccount(account_id) : null,
      account_id ? this.orders.getAccountLastOrder({ id: account_id }) : [],
      id ? this.lastCheck(id) : '',
    ]);
    return {
      visit,
      people,
      lastVisited: lastVisit?.checkout_datetime ?? '',
      lastOrdered: lastOrder?.submitted_at ?? '',
      lastChecked,
    };
  }

  private find(uuid: string): Promise<VisitAtAccount | null> {
    return this.visits.findOneLocalP({ uuid, deleted_at: null }, [ACCOUNT, LIVE_EVENT, SEGMENTATION, PLAN]);
  }

  private async lastCheck(visit_id: number): Promise<string> {
    const checks = await this.checks.findLocalP({ visit_id, deleted_at: null });
    return DateTimeHelper.latest(...checks.map(({ checked_at }) => checked_at));
  }
}
