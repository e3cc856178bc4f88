/*
 * Checks which products the modal's list offers for an active, a closed, an absent and an unknown
 * price list. A device signed in against an empty backend keeps three lists and one product for
 * each, so the ids in the result show which lists were let through.
 */
import { DOCUMENT, ElementRef, runInInjectionContext } from '@angular/core';
import { expect, it } from 'vitest';
import { createBackend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere } from '../../../../testing/local-rows';
import { PricelistStatus } from '../../../database/entities/products/pricelist';
import type { Product } from '../../../database/entities/products/product';
import type { PagedList } from '../../../shared/lists/paged-list';
import { SurveyProductModal } from './survey-product.modal';

it('offers the products of the price list that the question names, or all that are sold once it is closed', async () => {
  const device = new Device(createBackend({ empty: true }), [
    { provide: DOCUMENT, useValue: new EventTarget() },
    { provide: ElementRef, useValue: { nativeElement: {} } },
  ]);
  const app = await device.logIn('rep.sfa');
  await keepHere(app, 'pricelists', [{ id: 1 }, { id: 2 }, { id: 3, status_id: PricelistStatus.INACTIVE }]);
  await keepHere(app, 'products', [1, 2, 3].map((id) => ({ id, pricelist_id: id, name: `Paint ${id}` }))); // prettier-ignore
  const offered = async (pricelistId: number | null) => {
    const modal = runInInjectionContext(app, () => new SurveyProductModal());
    // Replaces the input by a plain function, as no template binds it here. This has to happen
    // before `enter` loads the rows.
    Object.assign(modal, { pricelistId: () => pricelistId });
    const { list } = modal as unknown as { list: PagedList<Product> };
    await list.enter();
    return list.rows().map(({ id }) => id);
  };
  expect(await offered(1)).toEqual([1]);
  // List 3 is inactive, so the products of lists 1 and 2 are offered instead, and product 3 is
  // left out with its list.
  expect(await offered(3)).toEqual([1, 2]);
  expect(await offered(null)).toEqual([1, 2]);
  // That of a colleague abroad is not here.
  expect(await offered(4)).toEqual([]);
  await device.end();
});
