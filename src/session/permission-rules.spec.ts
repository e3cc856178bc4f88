import { expect, it } from 'vitest';
import { User } from '../database/entities/users/user';
import { isPermitted, type PermissionRule } from './permission-rules';

const user = new User({ country_id: 152, permissions: { data: ['a', 'b'] }, roles: { data: ['NL_DEFAULT'] } });

it.each<[expected: boolean, rule: PermissionRule]>([
  [true, { permissions: ['a', 'b'] }],
  [false, { permissions: ['a', 'c'] }],
  [true, { permissions: ['c', 'a'], operator: 'OR' }],
  [false, { permissions: ['c'], operator: 'OR' }],
  [false, { permissions: [] }],
  [true, { permissions: ['app_default'] }],
  [false, { permissions: ['app_default', 'a'] }],
  [false, { permissions: ['app_default'], hideForCountry: ['BE', 'NL'] }],
  [false, { permissions: ['a'], hideForCountry: 'NL' }],
  [true, { permissions: ['a'], hideForCountry: ['BE', 'FR'] }],
  [false, { permissions: ['app_default'], hideForRole: ['GB_DEFAULT', 'NL_DEFAULT'] }],
  [true, { permissions: ['a'], hideForRole: 'GB_DEFAULT' }],
])('answers %s for %j', (expected, rule) => {
  expect(isPermitted(user, rule)).toBe(expected);
});

it('shows nothing before a user is known', () => {
  expect(isPermitted(null, { permissions: ['app_default'] })).toBe(false);
});
