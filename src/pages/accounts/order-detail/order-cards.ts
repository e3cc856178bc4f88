/*
 * Builds the one card of fields with which a direct order is edited. Campaigns and price lists
 * come in as functions and are read at each use, so lists that arrive later are still found.
 * Several fields answer a change with further columns through `also`: a campaign brings its price
 * list, a price list its name, and the order handling flag is taken back when the order can't be
 * handled.
 */
import type { Campaign } from '../../../database/entities/campaigns/campaign';
import type { DirectOrder } from '../../../database/entities/orders/direct-order';
import type { Pricelist } from '../../../database/entities/products/pricelist';
import type { RecordCard } from '../../../shared/pages/record-field';
import { joinedAccountName } from '../../../shared/pages/record-texts';
import { AccountSelectListModal } from '../../../shared/pickers/account-select-list-modal.component';
import { statusChoices } from './order-status';

interface OrderForm {
  campaigns: () => Campaign[];
  pricelists: () => Pricelist[];
  /** Whether order handling can take the order; the user has been told when it cannot. */
  canBeHandled: (order: DirectOrder) => Promise<boolean>;
}

const WHOLESALERS = [{ property: 'is_wholesaler', operator: '=', value: 1 }];
const named = ({ id, name }: { id: number | null; name: string }) => ({ value: id, text: name });

export function orderCards({ campaigns, pricelists, canBeHandled }: OrderForm): RecordCard<DirectOrder>[] {
  // Gives null for an id that is not in the list, and also for a missing one. With only price list
  // 2 there, 1 gives null and 2 its name.
  const pricelistName = (wanted?: number | null) => pricelists().find(({ id }) => id === wanted)?.name ?? null;
  /** The campaign brings its price list unless that is closed. The user may change it afterwards. */
  const ofCampaign = ({ campaign_id }: DirectOrder) => {
    const campaign = campaigns().find(({ id }) => id === campaign_id);
    const pricelist_name = pricelistName(campaign?.pricelist_id);
    // A name other than null proves that the campaign was found and its price list too, so the
    // assertions hold. Otherwise `false` is spread, which adds no keys, and the price list chosen
    // before stays.
    return {
      campaign_name: campaign?.name,
      ...(pricelist_name !== null && { pricelist_id: campaign!.pricelist_id!, pricelist_name }),
    };
  };
  return [
    {
      fields: [
        {
          label: 'directOrders.labels.date',
          name: 'order_date',
          kind: 'day',
          clearable: true,
          // The column takes an empty text, but not nothing.
          also: ({ order_date }) => ({ order_date: order_date ?? '' }),
        },
        {
          label: 'directOrders.labels.campaign',
          name: 'campaign_id',
          choices: () => campaigns().map(named),
          // Taken from the order and not from the choices, so a campaign that is no longer offered
          // still shows its name.
          text: ({ campaign_name }) => campaign_name ?? '',
          also: ofCampaign,
        },
        {
          label: 'directOrders.labels.priceList',
          name: 'pricelist_id',
          choices: () => pricelists().map(named),
          text: ({ pricelist_name }) => pricelist_name ?? '',
          // The text above reads the name and not the id, so both have to change together.
          also: ({ pricelist_id }) => ({ pricelist_name: pricelistName(pricelist_id) }),
        },
        {
          label: 'directOrders.labels.wholesaler',
          name: 'wholesaler_name',
          pick: async (pickers) => {
            const account = await pickers.open(AccountSelectListModal, { extraQuery: WHOLESALERS });
            // Without a choice this passes on the empty result, and the wholesaler stays.
            // Otherwise id and name are set as a pair.
            return account && { wholesaler_id: account.account_id, wholesaler_name: account.account_name };
          },
          text: joinedAccountName('wholesaler'),
        },
        {
          label: 'directOrders.labels.status',
          name: 'status_id',
          choices: ({ status_id }) => statusChoices(status_id),
        },
        {
          label: 'directOrders.labels.sendToOrderHandling',
          name: 'send_to_order_handling',
          kind: 'flag',
          // Only switching the flag on asks `canBeHandled`, so switching it off brings no message.
          // A refusal sets the flag from 1 back to 0.
          also: async (order) =>
            order.send_to_order_handling && !(await canBeHandled(order)) ? { send_to_order_handling: 0 } : {},
        },
        { label: 'directOrders.labels.sendEmailRelatedAccount', name: 'send_email_related_account', kind: 'flag' },
      ],
    },
  ];
}
