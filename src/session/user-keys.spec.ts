import { expect, it } from 'vitest';
import { keysOfUser } from './user-keys';

const keys = [
  'authentication.user',
  'ann.settings.language',
  'ann:last_distributor_id',
  'ann.smith.settings.language',
  'ann.smith:last_distributor_id',
  'anna.settings.language',
  'once-after-an-update.ann',
  'once-after-an-update.ann.smith',
];

it.each([
  ['ann', ['ann.smith', 'anna'], ['ann.settings.language', 'ann:last_distributor_id', 'once-after-an-update.ann']],
  // The file of the user whose data is reset is gone by then.
  [
    'ann.smith',
    ['ann'],
    ['ann.smith.settings.language', 'ann.smith:last_distributor_id', 'once-after-an-update.ann.smith'],
  ],
  ['anna', ['ann', 'ann.smith', 'anna'], ['anna.settings.language']],
  ['', ['ann'], []],
])('finds the keys of "%s" beside %j', (username, userNames, expected) => {
  expect(keysOfUser(keys, username, userNames)).toEqual(expected);
});
