/*
 * Maps the status of an order to a badge with tone and text, and builds the choices of a status
 * field from the same table, so that both show the same words.
 */
import { DirectOrderStatus } from '../../../database/entities/orders/direct-order';
import type { StatusBadge } from '../../../shared/ui/approval-tone';

const { OPEN, COMPLETED, ORDERPROCESSING, CANCELLED } = DirectOrderStatus;
/**
 * Gives a translation key, not the text itself: `open` becomes
 * `stdlistitems.selectionDirectOrderStatus.open`.
 */
const text = (name: string) => `stdlistitems.selectionDirectOrderStatus.${name}`;

const STATUSES: Record<number, StatusBadge> = {
  [OPEN]: { tone: 'open', text: text('open') },
  [COMPLETED]: { tone: 'good', text: text('completed') },
  [ORDERPROCESSING]: { tone: 'wait', text: text('orderprocessing') },
  [CANCELLED]: { tone: 'bad', text: text('canceled') },
};

/**
 * A null id is looked up as 0. An id that has no entry in the table gives undefined, so callers
 * must cope with no badge.
 */
export const orderStatus = (id: number | null): StatusBadge | undefined => STATUSES[id ?? 0];

/** Nobody cancels an order here, so "cancelled" is only offered where the order is so already. */
export const statusChoices = (current: number | null) =>
  [OPEN, COMPLETED, ORDERPROCESSING, ...(current === CANCELLED ? [CANCELLED] : [])].map((value) => ({
    value,
    text: STATUSES[value].text,
  }));
