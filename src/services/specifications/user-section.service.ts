import { Injectable } from '@angular/core';
import { UserSection } from '../../database/entities/specifications/bookmarks';
import { BookmarkService } from './bookmark.service';

/** The user's favourite sections. */
@Injectable({ providedIn: 'root' })
export class UserSectionService extends BookmarkService<UserSection> {
  protected readonly itemColumn = 'section_id';

  readonly modelType = UserSection;
  readonly tableAlias = 'user_section';
  readonly modelApiPath = 'user-sections';
  readonly modelStorageKey = 'user-section';
}
