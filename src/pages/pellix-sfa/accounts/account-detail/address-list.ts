/*
 * Describes the list of delivery addresses of an account as plain data: its texts, its columns and
 * a read function that fetches the rows of the account passed to it. The service is injected while
 * the description is built, so addressList must be called in an injection context; read can run
 * later without one.
 */
import { inject } from '@angular/core';
import type { Account } from '../../../../database/entities/accounts/account';
import type { Address } from '../../../../database/entities/accounts/address';
import { AddressService } from '../../../../services/accounts/address.service';
import type { RelatedList } from '../../../../shared/lists/related-list.component';

/** Where the orders of an account can be delivered to. */
export function addressList(): RelatedList<Account, Address> {
  const service = inject(AddressService);

  return {
    title: 'accountDetail.shipToAddresses',
    empty: 'accountDetail.noAddressesAvailable',
    columns: [
      {
        label: 'accountDetail.street',
        width: 6,
        // Missing parts are dropped before joining, so a street without a house number gets no
        // trailing space.
        value: ({ street, housenumber }) => [street, housenumber].filter(Boolean).join(' '),
      },
      { label: 'accountDetail.postalCode', width: 2, value: ({ postalcode }) => postalcode, phone: 'end' },
      { label: 'accountDetail.city', width: 4, value: ({ city }) => city, phone: 'detail' },
    ],
    service,
    tables: ['account_relationships'],
    // An account without an id gives an empty list, and the service is not asked.
    read: async ({ id, sap_id }) => (id === null ? [] : service.getShipToAddresses({ accountId: id, sapId: sap_id })),
  };
}
