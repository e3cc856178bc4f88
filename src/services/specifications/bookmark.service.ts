import type { User } from '../../database/entities/users/user';
import type { SyncableEntity } from '../../database/entity';
import { InsertedModelService } from '../../sync/inserted-model.service';
import { and, changedSince, rule, type RemoteQuery } from '../../sync/remote-query';
import { rowToTakeBack } from './row-to-take-back';

/** Base of the user's favourites in the catalogue: a row for each item that he has marked. */
export abstract class BookmarkService<Bookmark extends SyncableEntity> extends InsertedModelService<Bookmark> {
  /** The column that names the item. */
  protected abstract readonly itemColumn: string;

  protected override window(since: string, user: User): RemoteQuery {
    return and(rule('user_id', 'equal', user.id), changedSince(since));
  }

  protected get identity(): string[] {
    return ['user_id', this.itemColumn];
  }

  /** The ids of the marked items. */
  async findMarked(): Promise<ReadonlySet<number>> {
    const rows = await this.findLocalP();
    return new Set(rows.map((row) => Reflect.get(row, this.itemColumn) as number));
  }

  /** Marks the item, or takes the mark back. Resolves to the rows that have to be sent: two devices may each have one. */
  async toggle({ id }: { id: number | null }): Promise<Bookmark[]> {
    const user = await this.users.getAuthenticatedUserP();
    const favourite = { user_id: user!.id, [this.itemColumn]: id };
    const rows = await this.findLocalP(favourite);
    const marks = rows.filter((row) => !row.deleted_at);
    await this.deleteP(marks);
    if (marks.length) return marks;
    const removed = rowToTakeBack(rows);
    return [
      await this.upsertLocalP(
        removed ? { uuid: removed.uuid, deleted_at: null } : { ...favourite, owner_id: user!.id },
      ),
    ];
  }
}
