/*
 * Checks the pure rules for order lines and order states: the price of a new line, the colour
 * prompt, the faults among lines, the icon and text of a state, and the time in which an order can
 * be cancelled. Plain values go in and results are compared whole, without a database. Only the
 * last test depends on the time, so it puts a spy in place of the clock.
 */
import { expect, it, vi } from 'vitest';
import { clock } from '../../core/clock';
import { PricingRuleType } from '../../database/entities/products/pricing-rule';
import { colorPrompt, faultsOf, priceOfNewLine, type CheckedLine } from './order-lines';
import { getIconNameAndI18nKey, isCancellable } from './order-status';

const { NET_PRICE, PERCENTAGE_DISCOUNT, SCALE_DISCOUNT } = PricingRuleType;
const rule = (pricing_rule_type_id: PricingRuleType, value: number) => ({ pricing_rule_type_id, value });

// With a list price of 20, a net price of 0 has to stay 0 and not fall back to 20. The benefit row
// shows that 99 replaces the total and is not added to the rule's 5, which is still reported by
// itself.
it.each([
  { what: 'the list price', rule: null, price: 20, discount: 0, total: 0 },
  { what: 'a net price', rule: rule(NET_PRICE, 12), price: 12, discount: 0, total: 0 },
  { what: 'a net price of nothing', rule: rule(NET_PRICE, 0), price: 0, discount: 0, total: 0 },
  { what: 'a discount', rule: rule(PERCENTAGE_DISCOUNT, 5), price: 20, discount: 5, total: 5 },
  { what: 'a rule that is never applied', rule: rule(SCALE_DISCOUNT, 5), price: 20, discount: 0, total: 0 },
  { what: 'a benefit', rule: rule(PERCENTAGE_DISCOUNT, 5), isBenefit: true, price: 20, discount: 5, total: 99 },
])('a new line has $what', ({ rule: applied, isBenefit = false, price, discount, total }) => {
  expect(priceOfNewLine(20, applied, isBenefit)).toEqual({
    price,
    pricing_rule_discount_percentage: discount,
    user_discount_percentage: 0,
    total_discount_percentage: total,
  });
});

it.each([
  [[], null, 'hidden'],
  [[7], 7, 'readonly'],
  [[7, 8], null, 'showdropdown'],
])('the colours %j give %j and are %s', (ids, productColorId, colorPromptVisibility) => {
  expect(colorPrompt(ids)).toEqual({ productColorId, colorPromptVisibility });
});

it('finds what holds an order back', () => {
  // Reading the uuid as a base 36 number gives each name its own product, so lines are duplicates
  // only where a test sets the same `product_id`. The other defaults are faultless: 10 pieces are
  // two packs of 5.
  const line = (uuid: string, values: Partial<CheckedLine>): CheckedLine => ({
    uuid,
    product_id: Number.parseInt(uuid, 36),
    product_color_id: null,
    quantity: 10,
    is_benefit: 0,
    product_pack_size: 5,
    colors: 0,
    ...values,
  });
  // 12 pieces leave 2 over from packs of 5, and with a pack size of 0 no quantity is right. 'fine'
  // has no colour chosen but only one to choose from, which is no fault. 'red' and 'blue' differ
  // in colour and 'benefit' differs in kind, so none of these is a duplicate.
  const faults = faultsOf([
    line('fine', { colors: 1 }),
    line('broken', { quantity: 12 }),
    line('unpacked', { product_pack_size: 0 }),
    line('colourless', { colors: 2 }),
    line('red', { product_id: 7, product_color_id: 1, colors: 2 }),
    line('blue', { product_id: 7, product_color_id: 2, colors: 2 }),
    line('twice', { product_id: 8 }),
    line('again', { product_id: 8 }),
    line('benefit', { product_id: 8, is_benefit: 1 }),
  ]);
  expect([faults.quantity, faults.color, faults.duplicate].map((lines) => [...lines])).toEqual([
    ['broken', 'unpacked'],
    ['colourless'],
    ['twice', 'again'],
  ]);
});

// A cancelled status shows as canceled only together with a sent cancellation, and not while the
// approval status is still in cancellation. A rejection after a sent cancellation shows as
// approved, because the order itself goes on.
it.each([
  [590001, false, 6930001, 'fas fa-pencil-alt', 'draft'],
  [590002, false, 6930001, 'fas fa-hourglass-half', 'inApproval'],
  [590003, false, 6930001, 'fas fa-check-circle', 'approved'],
  [590003, true, 6930004, 'fas fa-exclamation-circle', 'canceled'],
  [590003, false, 6930004, 'fas fa-check-circle', 'approved'],
  [590004, false, 6930001, 'fas fa-exclamation-circle', 'rejected'],
  [590004, true, 6930001, 'fas fa-check-circle', 'approved'],
  [590005, true, 6930004, 'fas fa-hourglass-half', 'incancellation'],
  [null, false, 6930001, 'fas fa-check-circle', 'approved'],
])('an order in approval status %s (cancellation sent: %s, status %i) shows %s %s', (...given) => {
  const [approvalStatusId, sentCancellationAt, statusId, iconName, text] = given;
  expect(getIconNameAndI18nKey({ approvalStatusId, sentCancellationAt, statusId })).toEqual({
    iconName,
    approvalStatusI18nKey: `stdlistitems.selectionDirectOrderStatus.${text}`,
  });
});

it('can be cancelled for a day after its submission, and once', () => {
  const now = vi.spyOn(clock, 'now');
  const after = (hours: number, changes: object = {}) => {
    // Months count from 0, so 4 is May, and hours above 23 roll over: 10 + 24 is 10:00 on the next
    // day. That is exactly the limit, which still counts as in time.
    now.mockReturnValue(Date.UTC(2024, 4, 1, 10 + hours));
    const order = { approval_status_id: 590003, submitted_at: '2024-05-01 10:00:00', request_cancellation: 0, sent_cancellation_at: null }; // prettier-ignore
    return isCancellable({ ...order, ...changes });
  };
  expect([after(24), after(25), after(1, { request_cancellation: 1 }), after(1, { approval_status_id: 590002 })]).toEqual([true, false, false, false]); // prettier-ignore
});
