/*
 * Keeps the marks a user has put on catalogue items, for lists and for the heart button. The marks
 * come from a live read, toggle writes through the bookmark service and then reloads them, and
 * onlyThese decides whether shownOf filters its rows.
 */
import { inject, signal } from '@angular/core';
import type { SyncableEntity } from '../../../database/entity';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import type { BookmarkService } from '../../../services/specifications/bookmark.service';
import { liveRead } from '../../../shared/lists/live-read';
import { singleAction } from '../../../shared/ui/single-action';

/** What the catalogue offers. */
export interface Item {
  id: number | null;
  code: string | null;
  name: string | null;
}

/** What the user has marked in a list of the catalogue, and whether he wants to see nothing else. For field initialisers. */
export class Favourites {
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly marked = liveRead({
    // The service is asked for at each read, so the owner may pass a function whose service is not
    // there yet at construction.
    read: () => this.bookmarks().findMarked(),
    tables: ['user_painting_system', 'user_pre_treatment', 'user_section'],
  });

  readonly onlyThese = signal(false);
  readonly toggle = singleAction(async (item: Item) => {
    const bookmarks = this.bookmarks();
    // One toggle may change several records; each is sent under the table of the same service.
    const records = (await bookmarks.toggle(item)).map(({ uuid }) => ({ table: bookmarks.getTableName(), uuid }));
    await Promise.all([this.marked.reload(), this.savedRecords.send(records, 'at once')]);
  }, 'favourites');

  constructor(private readonly bookmarks: () => BookmarkService<SyncableEntity>) {}

  /**
   * False as long as the marks have not been read.
   */
  has({ id }: Item): boolean {
    return !!this.marked.value()?.has(id!);
  }

  /**
   * Without the filter the caller gets back the very array it passed in.
   */
  shownOf<Row extends Item>(rows: readonly Row[]): readonly Row[] {
    return this.onlyThese() ? rows.filter((row) => this.has(row)) : rows;
  }
}
