import { CONTACTS } from './contacts';
import { ORDERS } from './orders';
import type { Subject } from './subject';
import { VISITS } from './visits';

/** What histories are told of, by name. */
export const SUBJECTS: Record<string, Subject> = { contacts: CONTACTS, visits: VISITS, orders: ORDERS };
