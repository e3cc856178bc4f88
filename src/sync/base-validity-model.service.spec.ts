import { Injectable } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { MemoryConnection } from '../../testing/memory-connection';
import { platformProviders } from '../../testing/platform';
import { clock } from '../core/clock';
import { DatabaseService } from '../database/database.service';
import { AccountGroup } from '../database/entities/accounts/account-group';
import { BaseValidityModelService } from './base-validity-model.service';

@Injectable({ providedIn: 'root' })
class Groups extends BaseValidityModelService<AccountGroup> {
  readonly modelType = AccountGroup;
  readonly tableAlias = 'account_group';
  readonly modelApiPath = 'account-groups';
  readonly modelStorageKey = 'account_groups';
}

const PERIODS: [string, string | null, string | null, boolean][] = [
  ['always', null, null, true],
  ['always, with empty texts', '', '', true],
  ['since today', '2024-05-20', null, true],
  ['since later today', '2024-05-20 18:00:00', '', true],
  ['from tomorrow', '2024-05-21', null, false],
  ['until today', null, '2024-05-20', true],
  ['until this morning', '', '2024-05-20 00:00:00', true],
  ['until yesterday', '2024-05-01', '2024-05-19 23:59:59', false],
  ['this month', '2024-05-01', '2024-05-31', true],
];

let groups: Groups;

beforeEach(async () => {
  vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2024, 4, 20, 12));
  const connection = await MemoryConnection.open();
  groups = createInjector([...platformProviders(), { provide: DatabaseService, useValue: connection }]).get(Groups);
  await groups.upsertLocalP(
    PERIODS.map(([name, valid_from, valid_to]) => ({ uuid: name, name, purpose: 'A', valid_from, valid_to })),
  );
});
afterEach(() => vi.restoreAllMocks());

it('sees what is valid today, however it is asked', async () => {
  const valid = PERIODS.filter(([, , , isValid]) => isValid).map(([name]) => name);
  const names = (rows: AccountGroup[]) => rows.map(({ name }) => name);
  expect(names(await groups.findLocalP())).toEqual(valid);
  const either = ['A', 'B'].map((value) => ({ property: 'purpose', operator: '=', value }));
  expect(names(await groups.findLocalWhereP({ condition: 'OR', rules: either }))).toEqual(valid);
  expect(await groups.findLocalWhereP({ condition: 'OR', rules: either, orderBy: { sort: 'name' }, limit: 2 })).toEqual(
    [expect.objectContaining({ name: 'always' }), expect.objectContaining({ name: 'always, with empty texts' })],
  );
  for (const [name, , , isValid] of PERIODS) expect(!!(await groups.findOneLocalP({ name })), name).toBe(isValid);
  expect(await groups.countWhereP()).toBe(valid.length);
  expect(await groups.countWhereP({ condition: 'OR', rules: either })).toBe(valid.length);
});
