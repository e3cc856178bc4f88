import { Injectable } from '@angular/core';
import { UserPaintingSystem } from '../../database/entities/specifications/bookmarks';
import { BookmarkService } from './bookmark.service';

/** The user's favourite painting systems. */
@Injectable({ providedIn: 'root' })
export class UserPaintingSystemService extends BookmarkService<UserPaintingSystem> {
  protected readonly itemColumn = 'painting_system_id';

  readonly modelType = UserPaintingSystem;
  readonly tableAlias = 'user_painting_system';
  readonly modelApiPath = 'user-painting-systems';
  readonly modelStorageKey = 'user-painting-system';
}
