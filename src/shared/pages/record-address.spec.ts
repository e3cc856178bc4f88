/*
 * Reads address parameters back into records; JSON null cannot be destructured, so it ends in the
 * same empty record as damaged or missing text.
 */
import { expect, it } from 'vitest';
import { addressedRecord, recordAddress } from './record-address';

it.each([
  [recordAddress({ uuid: 'a' }), { uuid: 'a' }],
  // From screens that hand on the whole record.
  ['{"uuid":"a","name":"Painter"}', { uuid: 'a', name: 'Painter' }],
  ['{"account_id":7}', { account_id: 7 }],
  ['null', {}],
  ['{"uuid":', {}],
  [undefined, {}],
])('finds in the address %s the record %o', (parameter, found) => {
  expect(addressedRecord(parameter)).toEqual(found);
});
