import { Permission } from '../../../../session/permission';
import type { ShownOrder } from './open-order';

/** What the header of an order only shows. */
export interface HeaderFact {
  /** A translation key. */
  label: string;
  /** Only who holds it sees the fact. */
  permission: Permission;
  /** A text or a translation key; nothing and 0 are shown as "N/A". */
  value(order: ShownOrder): string | number | null | undefined;
}

/** Who is supplied. */
export const ACCOUNT_FACTS: HeaderFact[] = [
  {
    label: 'orderDetail.account',
    permission: Permission.ORDER_DETAIL_HEADER_ACCOUNT_NAME_PELLIX_SFA_APP,
    value: ({ account_name, account_name2 }) => [account_name, account_name2].filter(Boolean).join('\n'),
  },
  {
    label: 'orderDetail.sapId',
    permission: Permission.ORDER_DETAIL_HEADER_ACCOUNT_SAP_ID_PELLIX_SFA_APP,
    value: ({ account_sap_id }) => account_sap_id,
  },
  {
    label: 'orderDetail.externalId',
    permission: Permission.ACCOUNT_SHOW_EXTERNAL_ID_PELLIX_SFA_APP,
    value: ({ account_external_id }) => account_external_id,
  },
  {
    label: 'orderDetail.owner',
    permission: Permission.ORDER_DETAIL_HEADER_ACCOUNT_OWNER_NAME_PELLIX_SFA_APP,
    value: ({ account_owner_fullname }) => account_owner_fullname,
  },
  {
    label: 'orderDetail.contacts',
    permission: Permission.ORDER_DETAIL_HEADER_ACCOUNT_MAIN_CONTACT_NAME_PELLIX_SFA_APP,
    value: ({ account_contact_full_name }) => account_contact_full_name,
  },
];

/** How the account and the order stand. */
export const STATE_FACTS: HeaderFact[] = [
  {
    label: 'orderDetail.creditLimit',
    permission: Permission.ORDER_DETAIL_HEADER_CREDIT_LIMIT_PELLIX_SFA_APP,
    value: ({ account_credit_limit }) => account_credit_limit,
  },
  {
    label: 'orderDetail.creditStatus',
    permission: Permission.ORDER_DETAIL_HEADER_CREDIT_STATUS_PELLIX_SFA_APP,
    value: ({ account_amount_credit_status }) => account_amount_credit_status,
  },
  {
    label: 'directOrders.messages.sapStatus',
    permission: Permission.ORDER_DETAIL_HEADER_ACCOUNT_SAP_STATUS_PELLIX_SFA_APP,
    value: ({ external_id, sent_to_external_at }) =>
      external_id
        ? 'directOrders.messages.receivedAtSAP'
        : sent_to_external_at
          ? 'directOrders.messages.senToSAP'
          : null,
  },
];

/** What SAP makes of an order that is not completed. */
export const SAP_FACTS: HeaderFact[] = (
  [
    ['orderDetail.sapCreditStatus', 'sap_credit_status'],
    ['orderDetail.sapSalesOrderStatus', 'sap_sales_order_status'],
    ['orderDetail.sapDeliveryStatus', 'sap_delivery_status'],
  ] as const
).map(([label, name]) => ({ label, permission: Permission.ORDER_INTEGRATION_SAP, value: (order) => order[name] }));
