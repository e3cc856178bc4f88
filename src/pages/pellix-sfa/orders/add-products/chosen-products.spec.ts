/*
 * Checks the store of chosen products without the modal: products are chosen through choose(),
 * then read back through picked(), quantityOf() and wrong(). Products are told apart by id and not
 * by object.
 */
import { runInInjectionContext } from '@angular/core';
import { beforeEach, expect, it } from 'vitest';
import { createInjector } from '../../../../../testing/injector';
import { platformProviders } from '../../../../../testing/platform';
import { Product } from '../../../../database/entities/products/product';
import { ProductColor } from '../../../../database/entities/products/product-color';
import { ChosenProducts } from './chosen-products';

/**
 * Pack sizes of 6, 5 and none; the other values are equal, so the expected lines differ only in
 * id, quantity and colour.
 */
const [first, second, unpacked] = [
  { id: 1, pack_size: 6 },
  { id: 2, pack_size: 5 },
  { id: 3, pack_size: null },
].map((values) => new Product({ listprice: 10, product_group_id: 4, ...values }));

let chosen: ChosenProducts;
// ChosenProducts injects services in its constructor, so it needs an injector; a new one for each
// test keeps choices from leaking into the next.
beforeEach(() => {
  chosen = runInInjectionContext(createInjector(platformProviders()), () => new ChosenProducts(() => 'order'));
});

it('gives back what got a quantity, each in the colour that was looked for', () => {
  chosen.choose(second, 5, new ProductColor({ id: 8 }));
  chosen.choose(first, 6);
  // No colour is given this time, so product 2 must keep colour 8 while its quantity goes from 5
  // to 10. It was also chosen first, yet picked() has to list it after product 1.
  chosen.choose(second, 10);
  const line = { listprice: 10, product_group_id: 4 };
  expect(chosen.picked()).toEqual([
    { id: 1, quantity: 6, product_color_id: undefined, ...line },
    { id: 2, quantity: 10, product_color_id: 8, ...line },
  ]);
  // Read again after a search, the product is another object.
  expect(chosen.quantityOf(new Product({ id: 2 }))).toBe(10);
  // A quantity of zero removes the product instead of keeping an empty line.
  chosen.choose(second, 0);
  expect(chosen.picked()).toHaveLength(1);
});

it('names every product that is not in whole packs until it is put right', () => {
  for (const [product, quantity] of [[first, 7], [second, 3], [unpacked, 1]] as const) chosen.choose(product, quantity); // prettier-ignore
  expect(chosen.wrong()).toEqual([first, second, unpacked]);
  // 12 makes two packs of 6, and taking off the product without a pack size removes it from the
  // check as well. Only product 2 is left, with 3 in packs of 5.
  chosen.choose(first, 12);
  chosen.choose(unpacked, 0);
  expect(chosen.wrong()).toEqual([second]);
});
