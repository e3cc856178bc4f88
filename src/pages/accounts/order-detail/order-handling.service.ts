import { inject, Injectable } from '@angular/core';
import { EventsService } from '../../../core/events.service';
import { LoggerService } from '../../../core/logger.service';
import { UtilityService } from '../../../core/utility.service';
import { ContactUsage } from '../../../database/entities/contacts/contact';
import type { DirectOrder } from '../../../database/entities/orders/direct-order';
import { Country } from '../../../database/entities/system/standard-list-item';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { AccountContactService } from '../../../services/contacts/account-contact.service';
import { DirectOrderService } from '../../../services/orders/direct-order.service';
import { AuthenticatedUserService } from '../../../session/authenticated-user.service';

const NO_EMAIL_CONTACT =
  'There is no e-mail address (E-mail Contact) for Orders existing for the selected Wholesaler account.';

/** What happens to an order of an account beyond this device. */
@Injectable({ providedIn: 'root' })
export class OrderHandling {
  private readonly contacts = inject(AccountContactService);
  private readonly events = inject(EventsService);
  private readonly logger = inject(LoggerService);
  private readonly orders = inject(DirectOrderService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly users = inject(AuthenticatedUserService);
  private readonly utility = inject(UtilityService);

  /** In Hungary order handling writes to the wholesaler, who needs an e-mail contact. The user is told when there is none. */
  async canTake({ uuid, account_id, wholesaler_id }: DirectOrder): Promise<boolean> {
    const details = {
      section: 'direct-order',
      subsection: 'validateWholesalerEmailContactUsageOrders',
      account_id: account_id ?? 'null',
      selected_wholesaler_id: wholesaler_id,
      direct_order_uuid: uuid ?? 'null',
    };
    if ((await this.users.getAuthenticatedUserP())?.country_id !== Country.HUNGARY) {
      void this.logger.debug('User is not from Hungary, NOT applying wholesaler email contact validation', details);
      return true;
    }
    const contact = { account_id: wholesaler_id, type_id: ContactUsage.TYPE_EMAIL, deleted_at: null };
    if (wholesaler_id && (await this.contacts.findOneLocalP(contact))) return true;
    void this.logger.warn(NO_EMAIL_CONTACT, details);
    this.utility.presentI18nToast({
      key: 'directOrders.messages.noEmailContactFoundForWholesaler',
      color: 'warning',
    });
    return false;
  }

  /** Lets a saved order leave. One that is to be handled is handed over once all of it is sent. */
  async release(order: DirectOrder, isChanged: boolean): Promise<void> {
    if (!order.send_to_order_handling) {
      await this.orders.takeOffHandling(order);
    } else if (isChanged) {
      void this.logger.info('Changes on direct order were found and it has send handling order marked as true');
      await this.orders.addDirectOrderToHandling(order);
    }
    // Its job, where it needs one, ends with the handing over: the order must be on the list by then.
    if (isChanged || order.needsSync()) {
      await this.savedRecords.send({ table: order.table, uuid: order.uuid }, 'with the synchronisation');
    }
    this.events.publish('direct-orders:changed');
    this.utility.presentI18nToast({ key: 'directOrders.messages.saved', color: 'success' });
  }
}
