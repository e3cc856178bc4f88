/*
 * Drives the paged list inside a related list directly, without rendering a template, to check how
 * many rows it reads and what is left once the read permission is gone.
 */
import { runInInjectionContext } from '@angular/core';
import { expect, it } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { platformProviders } from '../../../testing/platform';
import { CurrentUser } from '../../session/current-user';
import { Permission } from '../../session/permission';
import type { PagedList } from './paged-list';
import { RelatedListComponent } from './related-list.component';

it('reads all rows, and none for who may not read them any more', async () => {
  let held = Permission.READ_CONTACTS;
  const currentUser = { may: (permission: Permission) => permission === held };
  const injector = createInjector([...platformProviders(), { provide: CurrentUser, useValue: currentUser }]);
  // More than the 20 rows that a paged list reads when its query sets no limit: with that page
  // size, 20 rows and `hasMore` true would come back.
  const people = Array.from({ length: 45 }, (_, id) => ({ id }));
  const component = runInInjectionContext(injector, () => new RelatedListComponent());
  const list = {
    service: { getTableName: () => 'contacts' },
    readPermission: Permission.READ_CONTACTS,
    read: async ({ account }: { account: number }) => (account === 1 ? people : []),
  };
  // Plain functions replace the required inputs, which would throw while unset. This can follow
  // the construction because the list asks for them later.
  Object.assign(component, { list: () => list, owner: () => ({ account: 1 }) });
  const { rows } = component as unknown as { rows: PagedList<object> };

  await rows.enter();
  expect([rows.rows().length, rows.hasMore()]).toEqual([45, false]);

  // The permission is asked at each read, so a refresh is enough to empty the list.
  held = Permission.READ_TASKS;
  await rows.refresh();
  expect([rows.rows(), rows.state()]).toEqual([[], 'empty']);
});
