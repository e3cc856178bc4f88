/*
 * Checks that an outside value stays one step of the address, or is refused.
 */
import { expect, it } from 'vitest';
import { address } from './address';

const API = 'https://api.example/api';

it.each(['../orders/7/approve?x=', 'a/b', 'a?b#c', 'ü %2e'])('leads to the record "%s" and to no other', (uuid) => {
  const { pathname, search, hash } = new URL(address(API, 'specifications', uuid, 'send-report'));
  // Split before decoding: an encoded slash in the uuid must not count as a separator.
  const steps = pathname.split('/').map(decodeURIComponent);
  expect([...steps, search, hash]).toEqual(['', 'api', 'specifications', uuid, 'send-report', '', '']);
});

it.each(['..', '.', ''])('refuses "%s", which would lead elsewhere however it is written', (uuid) => {
  expect(() => address(API, 'specifications', uuid)).toThrow('Not a step');
});
