import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { environment } from '../../../core/environment';
import { AccountStatus } from '../../../database/entities/accounts/account';
import { AccountStoreService } from '../../../services/accounts/account-store.service';
import { type Store, STORE_RELATIONS, STORES } from '../../../services/accounts/stores';
import { VisitLists } from '../../../services/visits/visit-lists.service';
import { pagedList } from '../../../shared/lists/paged-list';
import { RowDirective } from '../../../shared/lists/row.directive';
import { selectMany } from '../../../shared/lists/selection';
import { ListModalComponent } from '../../../shared/pickers/list-modal.component';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { FactComponent } from '../../../shared/ui/fact.component';
import { RowComponent } from '../../../shared/ui/row.component';

/** With the day of its last visit. */
export type ChosenStore = Store & { last_visit?: string };

/** Active stores to be visited. Gives those that were ticked, in the order of the ticks. */
@Component({
  selector: 'app-add-store',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FactComponent, ListModalComponent, RowComponent, RowDirective, TranslatePipe],
  template: `<app-list-modal
    title="addStores.label"
    empty="accounts.message.info.noAccounts"
    loadingMore="accounts.message.info.loadingMore"
    needsChoice
    cards
    [list]="list"
    [selection]="selection"
    (closed)="close($event)"
  >
    <app-row
      *appRow="let store of list"
      [checked]="selection.has(store)"
      [disabled]="needsAddress && !store.address_address"
      (tapped)="selection.toggle(store)"
    >
      <strong>{{ store.name }}</strong>
      <app-fact label="addStores.address" [value]="store.address_address" empty="addStores.addressMissing" />
      <app-fact label="addStores.contactPerson" [value]="store.contact_full_name" />
      <app-fact label="addStores.status" [value]="store.status_i18n_key ?? '' | translate" />
      <app-fact label="storeList.detail.form.lastVisit" [value]="store.last_visit" />
    </app-row>
  </app-list-modal>`,
})
export class AddStoreModal {
  private readonly visits = inject(VisitLists);

  /** Ids of stores that are not offered again. */
  readonly visitPlanStores = input<(number | null)[]>([]);
  readonly close = closeOwnModal<ChosenStore[]>();

  /** Where a check-in depends on the distance, a store without an address cannot be visited. */
  protected readonly needsAddress = environment.gpsConfig.distanceCheck;
  protected readonly selection = selectMany<ChosenStore>();
  protected readonly list = pagedList<ChosenStore>({
    service: inject(AccountStoreService),
    where: () => ({
      condition: 'AND',
      rules: [
        ...STORES,
        { property: 'id', operator: 'not in', value: this.visitPlanStores() },
        { property: 'status_id', operator: '=', value: AccountStatus.ACTIVE },
      ],
      orderBy: { sort: 'name' },
    }),
    relations: STORE_RELATIONS,
    tables: ['addresses', 'contacts', 'visits'],
    searchColumns: ['id', 'name'],
    prepare: async (stores) => {
      const days = await this.visits.findLatestDays(stores.map(({ id }) => id));
      return stores.map((store) => Object.assign(store, { last_visit: days.get(store.id!) }));
    },
  });
}
