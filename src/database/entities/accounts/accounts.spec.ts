/*
 * Checks the derived properties of two account entities: the choice of coordinates in an address
 * and the month alias of an assortment plan.
 */
import { describe, expect, it } from 'vitest';
import { Address } from './address';
import { AssortmentPlan } from './assortment-plan';

describe('Address', () => {
  // Half a pair never counts: the second case falls back to `lat` and `lon`, the last one ends in
  // null for both.
  it.each([
    [{ lat: '52.1', lon: '4.3', cn_lat: '52.2', cn_lon: '4.4' }, '52.2', '4.4'],
    [{ lat: '52.1', lon: '4.3', cn_lat: '52.2', cn_lon: '' }, '52.1', '4.3'],
    [{ lat: '0', lon: '0' }, '0', '0'],
    [{ lat: '52.1', lon: null, cn_lat: null, cn_lon: '4.4' }, null, null],
  ])('takes both coordinates of %j from one datum', (columns, latitude, longitude) => {
    expect(new Address(columns)).toMatchObject({ latitude, longitude });
  });
});

describe('AssortmentPlan', () => {
  it('has its month under two names', () => {
    const plan = new AssortmentPlan({ month: 3500001 });
    expect(plan.month_id).toBe(3500001);
    plan.month_id = 3500005;
    expect(plan.month).toBe(3500005);
  });
});
