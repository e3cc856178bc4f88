/*
 * Syncs projects by country in place of the parent class's list of ids; the storage key of its own
 * lets it run right after the parent without waiting for that one's pause.
 */
import { Injectable } from '@angular/core';
import { User } from '../../database/entities/users/user';
import { and, changedSince, rule, type RemoteQuery } from '../../sync/remote-query';
import { ProjectService } from './project.service';

/** The building projects of the user's country. */
@Injectable({ providedIn: 'root' })
export class ProjectByCountryService extends ProjectService {
  override readonly modelStorageKey = 'projects-by-country';

  protected override parents(): undefined {
    return undefined;
  }

  protected override window(since: string, user: User): RemoteQuery {
    return and(rule('country_id', 'equal', user.country_id), changedSince(since));
  }
}
