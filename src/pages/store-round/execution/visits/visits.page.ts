import { ChangeDetectionStrategy, Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { navigateOutline } from 'ionicons/icons';
import type { Visit } from '../../../../database/entities/visits/visit';
import { AccountStoreService } from '../../../../services/accounts/account-store.service';
import { type Store, STORE_RELATIONS, STORES } from '../../../../services/accounts/stores';
import { StoreVisitService } from '../../../../services/visits/store-visit.service';
import { MapViewModal } from '../../../../shared/accounts/map-view.modal';
import { emptyText } from '../../../../shared/lists/empty-text';
import { liveRead } from '../../../../shared/lists/live-read';
import { pagedList } from '../../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../../shared/lists/paged-list.component';
import { RowDirective } from '../../../../shared/lists/row.directive';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { FilterByPropertiesPipe } from '../../../../shared/pipes/filter-by-properties.pipe';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { visitBadge } from '../../../../shared/ui/approval-tone';
import { BadgeComponent } from '../../../../shared/ui/badge.component';
import { currentDay } from '../../../../shared/ui/current-day';
import { DatePickerComponent } from '../../../../shared/ui/date-picker.component';
import { FactComponent } from '../../../../shared/ui/fact.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { RowsComponent } from '../../../../shared/ui/rows.component';
import { SearchFieldComponent } from '../../../../shared/ui/search-field.component';
import { SegmentsComponent } from '../../../../shared/ui/segments.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { WeekBarComponent } from '../../../../shared/ui/week-bar.component';
import { addDays, weekOf } from '../../../../shared/ui/week-days';
import { UnfinishedVisitsService } from './unfinished-visits.service';

type StoreVisit = Visit & { address_address?: string | null; contact_full_name?: string | null };

const [PLANNED, OUT_OF_PLAN, PAST] = ['planned', 'outOfPlan', 'pastIncomplete'];
const VIEWS = [PLANNED, OUT_OF_PLAN, PAST].map((value) => ({ value, label: `visitExecution.${value}` }));

/** What a visit in these lists shows, and what decides whether it is finished. */
const TABLES = [
  'visits',
  'calendar_events',
  'visit_plans',
  'accounts',
  'addresses',
  'contacts',
  'attachments',
  'survey_responses',
];

/** The store visits of a day, the stores that nobody visits on it, and the visits that only lack their check-out. */
@Component({
  selector: 'app-visit-execution',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ActionBarComponent,
    ActionComponent,
    BadgeComponent,
    DatePickerComponent,
    FactComponent,
    FilterByPropertiesPipe,
    SearchFieldComponent,
    ListStateComponent,
    PagedListComponent,
    PageComponent,
    RowComponent,
    RowDirective,
    RowsComponent,
    SegmentsComponent,
    TranslatePipe,
    WeekBarComponent,
  ],
  templateUrl: './visits.page.html',
  styleUrl: './visits.page.scss',
})
export class VisitsPage {
  private readonly pickers = inject(PickerService);
  private readonly unfinishedVisits = inject(UnfinishedVisitsService);
  private readonly storeVisits = inject(StoreVisitService);

  protected readonly views = VIEWS;
  protected readonly OUT_OF_PLAN = OUT_OF_PLAN;
  protected readonly PAST = PAST;
  protected readonly view = signal(PLANNED);
  protected readonly mapIcon = navigateOutline;
  protected readonly term = signal('');
  protected readonly searched = ['account_name', 'address_address', 'contact_full_name'];
  protected readonly badgeOf = visitBadge;

  protected readonly emptyText = emptyText(() => 'visitExecution.noVisits');

  protected readonly today = currentDay();
  protected readonly lastDay = computed(() => addDays(this.today(), 365));
  /** A day that has passed since it was chosen gives way to today. */
  protected readonly day = linkedSignal<string, string>({
    source: this.today,
    computation: (today, before) => (before && before.value > today ? before.value : today),
  });
  protected readonly week = computed(() => weekOf(this.day(), 1));
  protected readonly closedDays = computed(() => this.week().filter((day) => !this.isOffered(day)));

  private readonly planned = liveRead<StoreVisit[]>({
    read: () => this.storeVisits.findLocalByDate(this.day()),
    tables: TABLES,
  });
  private readonly unfinished = liveRead<StoreVisit[]>({ read: () => this.unfinishedVisits.find(), tables: TABLES });
  protected readonly visits = computed(() => (this.view() === PAST ? this.unfinished : this.planned));
  protected readonly stores = pagedList<Store>({
    service: inject(AccountStoreService),
    where: () => {
      this.day();
      return { condition: 'AND', rules: STORES, orderBy: { sort: 'name' } };
    },
    complete: async (where) => {
      const planned = await this.storeVisits.findLocalByDate(this.day());
      const isVisited = { property: 'id', operator: 'not in', value: planned.map(({ account_id }) => account_id) };
      return { ...where, rules: [...where.rules, isVisited] };
    },
    relations: STORE_RELATIONS,
    tables: ['visits', 'calendar_events', 'addresses', 'contacts'],
    searchColumns: ['name', 'address.address', 'contact.full_name'],
  });

  /** With all of the view, however far it was scrolled. */
  protected readonly map = singleAction(async () => {
    const accountIds =
      this.view() === OUT_OF_PLAN
        ? (await this.stores.findAll()).map(({ id }) => id!)
        : (this.visits().value() ?? []).map(({ account_id }) => account_id!);
    await this.pickers.open(MapViewModal, { accountIds });
  }, 'visit-execution');

  protected search(term: string): void {
    this.term.set(term);
    void this.stores.search(term);
  }

  protected pickDay(picked: string): void {
    this.day.set(picked.slice(0, 10));
  }

  protected changeWeek(by: -1 | 1): void {
    const day = addDays(this.day(), by * 7);
    this.day.set([this.today(), day, this.lastDay()].sort()[1]);
  }

  /** Where a visit leads: one of another day is only announced, and one whose store is gone has nothing to show. */
  protected linkOf({ uuid, account_uuid, calendar_event_start: start }: StoreVisit): string[] | null {
    const isDue = this.view() === PAST || start?.slice(0, 10) === this.today();
    return isDue && account_uuid ? ['/sfa/visit-execution/visit-detail', uuid] : null;
  }

  private isOffered(day: string): boolean {
    return day >= this.today() && day <= this.lastDay();
  }
}
