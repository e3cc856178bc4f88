/*
 * Lets the user search and narrow the products of one price list and give them quantities, which a
 * ChosenProducts object holds apart from the list. Filters, colour and the two switches are
 * signals that come together in `narrowing`. Each search first asks the offers service which
 * products match and which filters and colours are left, then limits the product query to those
 * ids. No search has rules until the store type of the account has been read. Closing goes through
 * a guard that looks at the chosen products.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  signal,
  type WritableSignal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOutline } from 'ionicons/icons';
import type { Product } from '../../../../database/entities/products/product';
import type { ProductColor } from '../../../../database/entities/products/product-color';
import type { ProductFilter } from '../../../../database/entities/products/product-filter';
import { NOT_DELETED, type WhereRule } from '../../../../database/where-query';
import { AccountService } from '../../../../services/accounts/account.service';
import type { PickedProduct } from '../../../../services/orders/direct-order-product.service';
import { OfferedProductsService, type OfferedProducts } from '../../../../services/orders/offered-products.service';
import { ProductService } from '../../../../services/products/product.service';
import { CurrentUser } from '../../../../session/current-user';
import { HasPermissionDirective } from '../../../../session/has-permission.directive';
import { Permission } from '../../../../session/permission';
import { ListSearchComponent } from '../../../../shared/lists/list-search.component';
import { liveRead } from '../../../../shared/lists/live-read';
import { pagedList, type PagedList } from '../../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../../shared/lists/paged-list.component';
import { RowDirective } from '../../../../shared/lists/row.directive';
import { QuantityStepperComponent } from '../../../../shared/orders/quantity-stepper.component';
import { guardOwnModal } from '../../../../shared/pickers/guarded-modal';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ModalFrameComponent } from '../../../../shared/ui/modal-frame.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { SelectColorModal } from '../colors/select-color.modal';
import { distributorStock } from '../distributors/distributor-stock';
import { ChosenProducts } from './chosen-products';
import { ProductFactsComponent } from './product-facts.component';

/** Chooses products for an order, each with its quantity. */
@Component({
  selector: 'add-products',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    HasPermissionDirective,
    IonButton,
    IonIcon,
    ListSearchComponent,
    ModalFrameComponent,
    PagedListComponent,
    ProductFactsComponent,
    QuantityStepperComponent,
    RowComponent,
    RowDirective,
    TranslatePipe,
  ],
  templateUrl: './add-products.modal.html',
  styleUrl: './add-products.modal.scss',
})
export class AddProductsModal {
  private readonly accounts = inject(AccountService);
  private readonly offers = inject(OfferedProductsService);
  private readonly pickers = inject(PickerService);
  private readonly user = inject(CurrentUser);

  readonly orderUuid = input.required<string>();
  readonly accountId = input.required<number>();
  readonly pricelistId = input.required<number>();
  /** Ids of products that are not offered again. */
  readonly selectedProducts = input<number[]>([]);
  /** Whose stock is shown. */
  readonly distributorId = input<number | null>();
  readonly close = closeOwnModal<PickedProduct[]>();

  protected readonly permissions = Permission;
  protected readonly removeIcon = closeOutline;
  /**
   * Gets the input signal itself and not its value, which is not set yet while the fields are
   * initialised.
   */
  protected readonly stock = distributorStock(this.distributorId);
  /**
   * Passes the required input unread for the same reason: reading it during construction would
   * throw.
   */
  protected readonly chosen = new ChosenProducts(this.orderUuid);
  /**
   * The guard asks the chosen products whether there is unsaved input, which is so as soon as one
   * has a quantity.
   */
  protected readonly leave = guardOwnModal(() => this.chosen);

  /** From a root filter down to the one chosen last. */
  protected readonly filters = signal<ProductFilter[]>([]);
  protected readonly color = signal<ProductColor | undefined>(undefined);
  protected readonly onlyRecent = signal(false);
  protected readonly onlyUnfiltered = signal(false);
  /**
   * Tells whether there is something for clear() to undo; the two switches are left out, as
   * clear() doesn't touch them.
   */
  protected readonly isNarrowed = computed(() => !!(this.filters().length || this.color() || this.list.term()));

  /** Some users offer a store only what stores of its type sell. */
  private readonly store = liveRead({
    read: async () => {
      const isBound = this.user.may(Permission.ORDER_PRODUCT_USE_STORE_TYPE_RELATIONSHIP_PELLIX_SFA_APP);
      // The account is looked up only for users bound to store types. For others, and for an
      // account without a type, storeTypeId becomes null, which still counts as a finished read.
      const account = isBound ? await this.accounts.findOneLocalP({ id: this.accountId() }) : null;
      const storeTypeId = account?.store_type_id ?? null;
      return { storeTypeId, hasUnfiltered: await this.offers.hasUnfiltered(storeTypeId) };
    },
  });
  protected readonly hasUnfiltered = computed(() => !!this.store.value()?.hasUnfiltered);

  /**
   * Only the deepest filter counts, since each one chosen lies below the one before it. With
   * filters 3, 7 and 9 the search gets filterId 9; with none it gets undefined.
   */
  private readonly narrowing = computed(() => ({
    filterId: this.filters().at(-1)?.id,
    colorId: this.color()?.id,
    orderedBy: this.onlyRecent() ? this.accountId() : null,
    unfiltered: this.onlyUnfiltered(),
    storeTypeId: this.store.value()?.storeTypeId,
  }));
  /** What can be chosen next, as the latest search has found it. */
  private readonly offer = signal<OfferedProducts | undefined>(undefined);
  /**
   * Number of the latest search; it lets complete() recognise an answer that has been overtaken.
   */
  private searches = 0;
  /**
   * Both switches show a flat list, so no filters are offered while either is on, even if the last
   * offer has some.
   */
  protected readonly nextFilters = computed(() =>
    this.onlyRecent() || this.onlyUnfiltered() ? [] : (this.offer()?.filters ?? []),
  );

  protected readonly list: PagedList<Product> = pagedList({
    service: inject(ProductService),
    where: () => {
      // The result is dropped on purpose: reading the signal makes these rules depend on filter,
      // colour and switches, which they don't mention themselves. Without it, a change of those
      // would not lead to a new search.
      this.narrowing();
      const rules: WhereRule[] = [
        NOT_DELETED,
        { property: 'pricelist_id', operator: '=', value: this.pricelistId() },
        { property: 'id', operator: 'not in', value: this.selectedProducts() },
      ];
      // While the store is not read this gives undefined instead of a query, so products that its
      // type doesn't sell can't appear for a moment. The value is an object, so a null storeTypeId
      // inside it doesn't hold the query back.
      return this.store.value() && { condition: 'AND', rules, orderBy: { sort: 'name' } };
    },
    complete: async (where) => {
      // Counted before the await, so every search has its own number. If search 3 answers after
      // search 4 has started, 3 no longer equals the counter and its filters and colours are not
      // shown.
      const search = ++this.searches;
      const offer = await this.offers.find({ ...this.narrowing(), term: this.list.term() });
      if (search === this.searches) this.offer.set(offer);
      // Each id list becomes a rule of its own, and the rules are joined by AND: the lists 1, 2
      // and 2, 3 leave only product 2. No lists at all add no limit.
      const inLists = offer.idLists.map((value) => ({ property: 'id', operator: 'in', value }));
      // Returns a new query and leaves the one it was given as it was.
      return { ...where, rules: [...where.rules, ...inLists] };
    },
    searchColumns: ['id', 'name', 'ean_number'],
    wildcards: true,
  });

  /**
   * Flips one of the two switches; the other keeps its state, so both can be on. The filters are
   * dropped because none can be chosen while a switch is on, and one left over would go on
   * narrowing unseen. Colour and search term stay.
   */
  protected toggle(only: WritableSignal<boolean>): void {
    only.update((is) => !is);
    this.filters.set([]);
  }

  protected async pickColor(): Promise<void> {
    // Offers only the colours that the latest search found; before the first answer the ids are
    // undefined.
    const color = await this.pickers.open(SelectColorModal, { filterByIds: this.offer()?.colorIds });
    // Leaving the picker without a choice keeps the colour that was in force.
    if (color) this.color.set(color);
  }

  /**
   * The search term belongs to the search component and not to this class, so the template hands
   * that component in to have it emptied too.
   */
  protected clear(search: ListSearchComponent<Product>): void {
    this.color.set(undefined);
    this.filters.set([]);
    search.clear();
  }
}
