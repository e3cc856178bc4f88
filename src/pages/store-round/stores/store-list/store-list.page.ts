/*
 * Lists the stores with search, filter and a map. The filter signal feeds both the query and the
 * names on the filter button; the modal returns a complete filter that replaces it. After stores
 * are read, the day of the last visit is looked up and put on them before they are shown. The
 * totals, the rows and the map all work from the same list object.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { navigateOutline } from 'ionicons/icons';
import { AccountStoreService } from '../../../../services/accounts/account-store.service';
import { type Store, STORE_RELATIONS, STORES } from '../../../../services/accounts/stores';
import { VisitLists } from '../../../../services/visits/visit-lists.service';
import { MapViewModal } from '../../../../shared/accounts/map-view.modal';
import { ListSearchComponent } from '../../../../shared/lists/list-search.component';
import { pagedList } from '../../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../../shared/lists/paged-list.component';
import { RowDirective } from '../../../../shared/lists/row.directive';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { FactComponent } from '../../../../shared/ui/fact.component';
import { FilterActionComponent } from '../../../../shared/ui/filter-action.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { ALL_STORES, choicesIn, filterRules } from './store-filter';
import { StoreFilterModal } from './store-filter.modal';

/**
 * The last visit is not read with the store; `prepare` adds it. It stays undefined for a store for
 * which no day is found.
 */
type ListedStore = Store & { last_visit?: string };

/** The stores, each with whom to call and when it was visited last. The map shows those that are listed so far. */
@Component({
  selector: 'app-store-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ActionBarComponent,
    ActionComponent,
    FactComponent,
    FilterActionComponent,
    ListSearchComponent,
    PagedListComponent,
    PageComponent,
    RowComponent,
    RowDirective,
    TranslatePipe,
  ],
  template: `<app-page title="storeList.label">
    <app-list-search [list]="list" />
    @if (list.state() === 'ready') {
      <p class="totals">
        @if (list.total(); as total) {
          {{ 'storeList.totalsInfo' | translate: { showing: list.rows().length, total } }}
        }
      </p>
    }
    <app-paged-list
      cards
      empty="storeList.message.info.noStores"
      loadingMore="accounts.message.info.loadingMore"
      [searchable]="false"
      [list]="list"
    >
      <app-row *appRow="let store of list" [link]="['/sfa/store-list/store-detail', store.uuid]">
        <strong>{{ store.name }}</strong>
        <app-fact label="storeList.address" [value]="store.address_address" />
        <app-fact label="storeList.contactPerson" [value]="store.contact_full_name" />
        <app-fact label="storeList.phoneNumber" [value]="store.contact_phone" />
        <app-fact label="storeList.detail.form.status" [value]="store.status_i18n_key ?? '' | translate" />
        <app-fact label="storeList.detail.form.lastVisit" [value]="store.last_visit" />
      </app-row>
    </app-paged-list>
    <app-action-bar slot="footer">
      <app-filter-action [inForce]="inForce()" (tapped)="openFilter()" />
      <app-action label="visitExecution.checkIn.mapView" [icon]="icons.navigateOutline" (tapped)="openMap()" />
    </app-action-bar>
  </app-page>`,
  styles: `
    .totals {
      min-height: 1.25rem;
      margin: 0 4px 10px;
      color: var(--muted);
      font-size: 0.875rem;
      line-height: 1.25rem;
    }
  `,
})
export class StoreListPage {
  private readonly pickers = inject(PickerService);
  private readonly visits = inject(VisitLists);
  private readonly filter = signal(ALL_STORES);

  protected readonly icons = { navigateOutline };
  protected readonly inForce = computed(() => choicesIn(this.filter()));
  /**
   * The rows show more than the store's own columns, so the tables of addresses, contacts and
   * visits are named here as well. The search likewise reaches into the joined address and
   * contact, which is why it depends on the relations.
   */
  protected readonly list = pagedList<ListedStore>({
    service: inject(AccountStoreService),
    // The rules of `STORES` hold whatever the filter says, and the chosen ones are added to them.
    // Values within one field are alternatives, the two fields must both match: types a and b with
    // status c ask for stores of type a or b that have status c.
    where: () => ({
      condition: 'AND',
      rules: [...STORES, ...filterRules(this.filter())],
      orderBy: { sort: 'name' },
    }),
    relations: STORE_RELATIONS,
    tables: ['addresses', 'contacts', 'visits'],
    searchColumns: ['name', 'primary_address', 'address.city', 'address.district', 'contact.full_name'],
    // One lookup serves all the stores handed over, instead of one for each row. The day is
    // written onto the same objects, not onto copies. If the map holds a day for store 5 only,
    // stores 5 and 6 come back in their old order, 5 with that day and 6 with undefined.
    prepare: async (stores) => {
      const days = await this.visits.findLatestDays(stores.map(({ id }) => id));
      return stores.map((store) => Object.assign(store, { last_visit: days.get(store.id!) }));
    },
  });

  /**
   * The modal starts from the current filter. Closing it without saving gives nothing, and the
   * filter stays. Removing all choices gives an object with two empty lists, which is truthy and
   * so takes effect.
   */
  protected async openFilter(): Promise<void> {
    const filter = await this.pickers.open(StoreFilterModal, { filter: this.filter() });
    if (filter) this.filter.set(filter);
  }

  /**
   * The ids are taken from the rows at the moment of the tap. Stores that the list loads later are
   * not on a map that is already open.
   */
  protected openMap(): void {
    void this.pickers.open(MapViewModal, { accountIds: this.list.rows().map(({ id }) => id!) });
  }
}
