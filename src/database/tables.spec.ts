import { getTableName } from 'drizzle-orm';
import { describe, expect, it } from 'vitest';
import { MemoryConnection } from '../../testing/memory-connection';
import type { EntityClass, PlainEntity } from './entity';
import { LocalTable } from './local-table';
import { tableInfo, type ColumnInfo } from './table-info';
import { ENTITY_CLASSES } from './tables';

const valueOf = ({ kind, name }: ColumnInfo, i: number) =>
  ({ integer: i + 1, real: i + 0.5, boolean: true, text: `0${i} "${name}" it's`, json: [i, 'é'] })[kind];

describe('every declared table', async () => {
  const connection = await MemoryConnection.open();

  it('has a name of its own', () => {
    const names = ENTITY_CLASSES.map(({ table }) => getTableName(table));
    expect(names.filter((name, place) => names.indexOf(name) < place)).toEqual([]);
  });

  it.each(ENTITY_CLASSES.map((type) => [getTableName(type.table), type] as const))(
    '%s gives back a full row and one with only what is required',
    async (name, type) => {
      const rows = new LocalTable(connection, type as EntityClass<PlainEntity & { uuid: string }>, 'row');
      const { columns, key, generatedKey } = tableInfo(type.table);
      const given = columns.filter((column) => column.name !== key);
      const full = Object.fromEntries(given.map((column, i) => [column.name, valueOf(column, i)]));
      const required = given.filter((column) => column.notNull && column.default === undefined);
      const bare = Object.fromEntries(required.map((column, i) => [column.name, valueOf(column, i + 100)]));

      const [saved, small] = await rows.save([full, bare]);
      const read = await rows.findByKeys([Reflect.get(saved, key), Reflect.get(small, key)]);
      expect(read).toHaveLength(2);
      expect(read).toEqual(expect.arrayContaining([saved, small]));
      for (const { name: column, kind, default: value } of given) {
        if (kind === 'json' && column !== 'i18n_key')
          expect(Reflect.get(saved, column)).toBe(JSON.stringify(full[column]));
        if (value !== undefined) expect(Reflect.get(small, column)).toBe(value);
      }
      expect(Reflect.get(saved, 'table')).toBe(name);
      expect(typeof Reflect.get(saved, key)).toBe(generatedKey ? 'number' : 'string');
    },
  );
});
