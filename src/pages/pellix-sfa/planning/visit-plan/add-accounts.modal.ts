/*
 * Lets the user tick accounts to add to one day of a visit plan. The list is narrowed in two ways:
 * by rules on the accounts' own columns, and by ids to leave out, which must be read before the
 * condition is complete. The rows that come back are given their planning figures, and from these
 * the warning and the target boxes of a row are derived. The filters are signals, so the callbacks
 * handed to the list read their current values at each call.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { alertCircle, checkbox, squareOutline, warning } from 'ionicons/icons';
import type { VisitPlan } from '../../../../database/entities/visits/visit-plan';
import type { JoinRelation, WhereQuery } from '../../../../database/where-query';
import { MAIN_ADDRESS } from '../../../../services/accounts/stores';
import { AccountPlanningService, type AccountPlanning } from '../../../../services/visits/account-planning.service';
import { CurrentUser } from '../../../../session/current-user';
import { HasPermissionDirective } from '../../../../session/has-permission.directive';
import { Permission } from '../../../../session/permission';
import { accountsFilterList, type ListedAccount } from '../../../../shared/accounts/accounts-filter-list';
import type { PagedList } from '../../../../shared/lists/paged-list';
import { RowDirective } from '../../../../shared/lists/row.directive';
import { selectMany } from '../../../../shared/lists/selection';
import { ListModalComponent } from '../../../../shared/pickers/list-modal.component';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { CustomDateTimeFormatPipe } from '../../../../shared/pipes/custom-date-time-format.pipe';
import { MoneyPipe } from '../../../../shared/pipes/money.pipe';
import { FactComponent } from '../../../../shared/ui/fact.component';
import { FilterActionComponent } from '../../../../shared/ui/filter-action.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { lastDayBefore, targetBoxes, visitWarning, type Urgency } from './visit-needs';

/** An account as it is offered, with what speaks for a visit. */
export type OfferedAccount = ListedAccount & {
  address_address?: string | null;
  /**
   * Comes from the join below: the alias "segment", followed by the column's name.
   */
  segment_i18n_key?: string | null;
  /**
   * Set by withPlanning(). Without it a row shows no warning, and its target boxes count no
   * visits.
   */
  planning?: AccountPlanning;
};

/**
 * Joins the list item that an account's segmentation id points to, so that a row can show the
 * segment's text key without a read of its own.
 */
const SEGMENT: JoinRelation = {
  table: 'std_list_items',
  alias: 'segment',
  property: 'id',
  joinProperty: 'specifier_local_segmentation_three_id',
};

/** Which accounts are shown, by how urgent a visit is. */
const URGENCIES = [undefined, 'wait', 'bad'] as const;

/** Offers the accounts that a day of a plan does not visit yet. Gives those that were ticked, in the order of the ticks. */
@Component({
  selector: 'app-add-accounts',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CustomDateTimeFormatPipe,
    FactComponent,
    FilterActionComponent,
    HasPermissionDirective,
    IonIcon,
    ListModalComponent,
    MoneyPipe,
    RowComponent,
    RowDirective,
    TranslatePipe,
  ],
  templateUrl: './add-accounts.modal.html',
  styleUrl: './add-accounts.modal.scss',
})
export class AddAccountsModal {
  private readonly me = inject(CurrentUser);
  private readonly planning = inject(AccountPlanningService);

  readonly plan = input.required<VisitPlan>();
  /** "YYYY-MM-DD" */
  readonly day = input.required<string>();
  readonly close = closeOwnModal<OfferedAccount[]>();

  protected readonly permissions = Permission;
  protected readonly icons = { bad: alertCircle, wait: warning, planned: checkbox, open: squareOutline };
  protected readonly onlyUnplanned = signal(false);
  protected readonly withProspects = signal(false);
  /**
   * An index into URGENCIES. It starts at 0, whose entry is undefined: no filter by urgency.
   */
  private readonly step = signal(0);
  protected readonly urgency = computed(() => URGENCIES[this.step()]);

  protected readonly accounts = accountsFilterList({
    hideProspects: () => !this.withProspects(),
    rules: () => {
      // Asked here, so that a change starts the list anew: its condition needs ids that are read first.
      this.urgency();
      // An account without a target has nothing left to plan, so "only unplanned" keeps targets
      // above 0. Those whose target is already met are taken out by id in withoutPlanned().
      return this.onlyUnplanned() ? [{ property: 'engagement_target', operator: '>', value: 0 }] : [];
    },
    complete: (where) => this.withoutPlanned(where),
    relations: [MAIN_ADDRESS, SEGMENT],
    tables: ['visits'],
    prepare: (accounts) => this.withPlanning(accounts),
  });
  /**
   * The cast holds because prepare passes the rows through withPlanning(), which adds the planning
   * to the same objects.
   */
  protected readonly list = this.accounts.list as PagedList<OfferedAccount>;
  protected readonly selection = selectMany<OfferedAccount>();

  protected nextUrgency(): void {
    // Goes round: 0, 1, 2 and then 0 again, so a third tap shows all urgencies once more.
    this.step.update((step) => (step + 1) % URGENCIES.length);
  }

  /** An account that the plan visits anyway needs no warning. */
  protected warning({ planning }: OfferedAccount): Urgency | undefined {
    return planning && !planning.visits ? visitWarning(this.day(), planning.visitedUntil) : undefined;
  }

  /** How far the user is with an account of his own. */
  protected targetBoxes({ owner_id, engagement_target, planning }: OfferedAccount) {
    // An account of another owner gets an empty list, so no boxes. A missing target or missing
    // planning counts as 0.
    return owner_id === this.me.user()?.id ? targetBoxes(engagement_target ?? 0, planning?.visits ?? 0) : [];
  }

  private async withoutPlanned(where: WhereQuery): Promise<WhereQuery> {
    // Both are read before the first await, so that one condition is built from one state, even if
    // the user taps the filter while the ids are being read.
    const [plan, urgency] = [this.plan(), this.urgency()];
    // The three reads run side by side, and a filter that is off adds an empty list. With an
    // urgency chosen, no day is passed for the planned accounts, in keeping with warning(), which
    // says nothing about an account that the plan visits already.
    const lists = await Promise.all([
      this.planning.plannedAccounts(plan, urgency ? undefined : this.day()),
      this.onlyUnplanned() ? this.planning.fullyPlannedAccounts(plan) : [],
      urgency ? this.planning.accountsVisitedAfter(lastDayBefore(this.day(), urgency)) : [],
    ]);
    // Adds to a copy of the condition and keeps the rules it came with. An id may occur in more
    // than one list, which makes no difference to "not in".
    return { ...where, rules: [...where.rules, { property: 'id', operator: 'not in', value: lists.flat() }] };
  }

  private async withPlanning(accounts: OfferedAccount[]): Promise<OfferedAccount[]> {
    // One read for all the rows at hand, rather than one per account.
    const planning = await this.planning.of(
      accounts.map(({ id }) => id),
      this.plan(),
    );
    for (const account of accounts) account.planning = planning.get(account.id!);
    return accounts;
  }
}
