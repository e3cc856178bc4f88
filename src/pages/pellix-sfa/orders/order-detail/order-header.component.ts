import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { refreshOutline } from 'ionicons/icons';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { DirectOrderStatus } from '../../../../database/entities/orders/direct-order';
import { DirectOrderProductService } from '../../../../services/orders/direct-order-product.service';
import { DirectOrderService } from '../../../../services/orders/direct-order.service';
import { HasPermissionDirective } from '../../../../session/has-permission.directive';
import { Permission } from '../../../../session/permission';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { LANGUAGE_TAG } from '../../../../shared/pipes/language-tag';
import { CardComponent } from '../../../../shared/ui/card.component';
import { DatePickerComponent } from '../../../../shared/ui/date-picker.component';
import { FieldComponent } from '../../../../shared/ui/field.component';
import { FieldsComponent } from '../../../../shared/ui/fields.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { isUnknown } from '../../../../sync/row-markers';
import { SelectShipToModal } from '../addresses/select-ship-to.modal';
import { SelectDistributorComponent } from '../distributors/select-distributor.component';
import { OrderPromoComponent } from '../promotion/order-promo.component';
import { ACCOUNT_FACTS, SAP_FACTS, STATE_FACTS } from './header-facts';
import type { OpenOrder, ShownOrder } from './open-order';

/** For whom an order is, where it goes and how it stands. */
@Component({
  selector: 'app-order-header',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    DatePickerComponent,
    FieldComponent,
    FieldsComponent,
    HasPermissionDirective,
    IonIcon,
    NgTemplateOutlet,
    OrderPromoComponent,
    SelectDistributorComponent,
    TranslatePipe,
  ],
  templateUrl: './order-header.component.html',
  styleUrl: './order-header.component.scss',
})
export class OrderHeaderComponent {
  private readonly language = inject(LANGUAGE_TAG);
  private readonly lineService = inject(DirectOrderProductService);
  private readonly orders = inject(DirectOrderService);
  private readonly pickers = inject(PickerService);

  readonly opened = input.required<OpenOrder>();
  readonly order = input.required<ShownOrder>();

  protected readonly permissions = Permission;
  protected readonly refreshIcon = refreshOutline;
  protected readonly accountFacts = ACCOUNT_FACTS;
  protected readonly stateFacts = computed(() =>
    this.order().status_id === DirectOrderStatus.COMPLETED ? STATE_FACTS : [...STATE_FACTS, ...SAP_FACTS],
  );
  protected readonly isShown = signal<boolean | undefined>(true);
  protected readonly today = DateTimeHelper.localSqlDateString();
  protected readonly sentAgo = computed(() => {
    this.language();
    const { synced_at } = this.order();
    // While it travels nobody knows.
    return synced_at && !isUnknown(synced_at) && DateTimeHelper.relativeFromNow({ utcDateTimeString: synced_at });
  });

  protected readonly choosingShipTo = singleAction(async () => {
    const { account_id: accountId, account_sap_id: sapId, delivery_address_id: addressId } = this.order();
    const address = await this.pickers.open(SelectShipToModal, { accountId, sapId, addressId });
    if (!address?.id || address.id === addressId) return;
    if (await this.opened().change({ order: { delivery_address_id: address.id } })) await this.opened().release();
  }, 'direct-order');

  /** The order as the back end has it now, with its lines. What was changed here stays, and without a network all does. */
  protected readonly fetching = singleAction(async () => {
    const { uuid } = this.order();
    const read = this.orders.readAgain([uuid]).then(() => this.lineService.readLinesAgain(uuid));
    await read.catch(() => undefined);
    await this.opened().reload();
  }, 'direct-order');

  /** A day without a time is the same in every zone. */
  protected async chooseDay(day: string): Promise<void> {
    await this.opened().change({ order: { requested_delivery_date: day.slice(0, 10) || null } });
  }
}
