import { describe, expect, it } from 'vitest';
import { User } from './user';

const logged = new User({
  roles: { data: ['GB_DEFAULT', 'NL_DEFAULT'] },
  permissions: { data: ['orders', 'visits'] },
});
const stored = new User({ fullname: 'Ada Vermeer' });

describe('User', () => {
  it.each([
    [['orders', 'visits'], undefined, true],
    [['surveys', 'orders'], undefined, false],
    [['orders', 'surveys'], undefined, false],
    [['surveys', 'orders'], 'OR', true],
    [['surveys'], 'OR', false],
    [[], undefined, false],
    [[], 'OR', false],
    [['app_default'], undefined, true],
    [['app_default', 'orders'], undefined, false],
  ] as const)('with two permissions, asked for %j (%s), answers %s', (asked, mode, answer) => {
    expect(logged.hasPermissions([...asked], mode)).toBe(answer);
  });

  it.each([
    ['GB_DEFAULT', undefined, true],
    ['GB', undefined, false],
    [['BE_DEFAULT', 'NL_DEFAULT'], undefined, true],
    [['BE_DEFAULT', 'NL_DEFAULT'], 'AND', false],
    [[], 'AND', false],
    ['app_default', undefined, false],
  ] as const)('with two roles, asked for %j (%s), answers %s', (asked, mode, answer) => {
    expect(logged.hasRoles(typeof asked === 'string' ? asked : [...asked], mode)).toBe(answer);
  });

  it('grants nothing to a row of the table, apart from what everybody may', () => {
    expect(stored.hasPermissions(['orders'])).toBe(false);
    expect(stored.hasRoles('GB_DEFAULT')).toBe(false);
    expect(stored.hasPermissions(['app_default'])).toBe(true);
    expect(stored.systemSetIds).toEqual([]);
  });
});
