import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import type { Address } from '../../../../database/entities/accounts/address';
import { AddressService } from '../../../../services/accounts/address.service';
import { nameColumn } from '../../../../shared/lists/list-column';
import { liveRead } from '../../../../shared/lists/live-read';
import { pagedList } from '../../../../shared/lists/paged-list';
import { selectOne } from '../../../../shared/lists/selection';
import { ListModalComponent } from '../../../../shared/pickers/list-modal.component';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';

/** The addresses to which an account has its orders sent; or those with the given ids. */
@Component({
  selector: 'app-select-ship-to',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    searchHint="orderDetail.selectShipToModal.searchAddress"
    empty="orderDetail.selectShipToModal.noAddressesFound"
    loadingMore="orderDetail.selectShipToModal.loadingMore"
    needsChoice
    [title]="accountId() ? 'orderDetail.selectShipToModal.label' : 'orderDetail.selectShipToModal.selectAddress'"
    [list]="list"
    [columns]="columns"
    [selection]="selection"
    (closed)="close($event?.[0])"
  />`,
})
export class SelectShipToModal {
  private readonly addresses = inject(AddressService);

  readonly accountId = input<number>();
  /** Of the account. */
  readonly sapId = input<string | null>();
  /** Chosen at first. */
  readonly addressId = input<number | null>();
  /** In place of those of an account. */
  readonly addressIds = input<number[]>([]);
  readonly close = closeOwnModal<Address>();

  private readonly chosen = liveRead({
    read: async () => {
      const id = this.addressId();
      return id ? this.addresses.findOneLocalP({ id }) : null;
    },
  });
  protected readonly selection = selectOne<Address>(() => this.chosen.value());
  protected readonly columns = nameColumn<Address>(({ address }) => address);
  private readonly source = computed(() => ({ accountId: this.accountId(), sapId: this.sapId() ?? undefined }));
  protected readonly list = pagedList({
    service: this.addresses,
    where: () => {
      this.source();
      this.addressIds();
      // Orders are looked for by where they went, also when nothing is sent there any more.
      return { condition: 'AND', rules: [], orderBy: { sort: 'address' } };
    },
    complete: async (where) => {
      const { accountId, sapId } = this.source();
      const ids = accountId ? await this.addresses.getShipToAddressIds({ accountId, sapId }) : this.addressIds();
      return { ...where, rules: [...where.rules, { property: 'id', operator: 'in', value: ids }] };
    },
    searchColumns: ['id', 'address'],
  });
}
