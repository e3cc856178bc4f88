/*
 * Syncs projects by id: `parents` names the ids through a query over the local specifications, and
 * `window` adds no limit of its own. A subclass can swap both for a different choice of projects.
 */
import { Injectable } from '@angular/core';
import { Project } from '../../database/entities/projects/project';
import type { User } from '../../database/entities/users/user';
import { joinById } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import type { RemoteQuery } from '../../sync/remote-query';

/** The owner of a project, and the texts of its lists. */
export const PROJECT_RELATIONS = [
  ...joinById('users', ['owner']),
  ...joinById('std_list_items', [
    'country',
    'status',
    'region_of_sales',
    'paint_lifecycle',
    'funding',
    'industry_sector',
    'primary_nrv_brand',
    'gross_development_value_currency',
  ]),
];

/** The building projects of the user's open specifications, all at each run. */
@Injectable({ providedIn: 'root' })
export class ProjectService extends BaseRemoteModelService<Project> {
  readonly modelType = Project;
  readonly tableAlias = 'project';
  readonly modelApiPath = 'mobile-app/projects';
  /**
   * The type string is needed: a readonly field would otherwise have the literal type 'projects',
   * and the subclass could not override it with another text.
   */
  readonly modelStorageKey: string = 'projects';
  override readonly minTimeBetweenSync = 300;

  protected override parents(): ParentRows | undefined {
    return {
      field: 'id',
      ids:
        'SELECT DISTINCT project_id AS id FROM specifications ' +
        'WHERE project_id IS NOT NULL AND is_open = 1 AND deleted_at IS NULL',
    };
  }

  /**
   * No limit by date: a project can come into view through a newly opened specification without
   * having changed itself, and a date would miss it.
   */
  protected override window(_since: string, _user: User): RemoteQuery | undefined {
    return undefined;
  }
}
