import { inject, Injectable } from '@angular/core';
import { Project } from '../../database/entities/projects/project';
import { User } from '../../database/entities/users/user';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import type { RemoteQuery } from '../../sync/remote-query';
import { StandardListService } from '../system/standard-list.service';

/** The texts that screens show, each with its list and the column that names the option. */
const LABELS = [
  { label: 'country', type: 'SelectionCountries', column: 'country_id' },
  { label: 'status', type: 'SelectionProjectStatus', column: 'status_id' },
  { label: 'sales_region', type: 'SelectionProjectRegionOfSales', column: 'region_of_sales_id' },
  { label: 'paint_lifecycle', type: 'SelectionProjectPaintLifecycle', column: 'paint_lifecycle_id' },
  { label: 'funding', type: 'SelectionProjectFunding', column: 'funding_id' },
  { label: 'industry_sector', type: 'SelectionProjectIndustrySector', column: 'industry_sector_id' },
  { label: 'primary_nrv_brand', type: 'SelectionPrimaryNrvBrands', column: 'primary_nrv_brand_id' },
  {
    label: 'gross_development_value_currency',
    type: 'SelectionCurrencies',
    column: 'gross_development_value_currency_id',
  },
] as const;

export type LabelledProject = Project &
  Record<(typeof LABELS)[number]['label'], string | null> & { owner: User | null };

/** The building projects of the user's open specifications, all at each run. */
@Injectable({ providedIn: 'root' })
export class ProjectService extends BaseRemoteModelService<Project> {
  private readonly stdListService = inject(StandardListService);

  readonly modelType = Project;
  readonly tableAlias = 'project';
  readonly modelApiPath = 'mobile-app/projects';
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

  protected override window(_since: string, _user: User): RemoteQuery | undefined {
    return undefined;
  }

  /** Gives each project its owner and the texts of its lists. */
  async attachRelations(projects: Project[]): Promise<LabelledProject[]> {
    const idsOf = (column: keyof Project) => projects.map((project) => project[column] as number);
    const among = (ids: number[]) => ({ property: 'id', operator: 'in', value: [...new Set(ids)] });
    const items = await this.stdListService.findStdListByIds(LABELS.flatMap(({ column }) => idsOf(column)));
    const owners = await this.databaseService.getRepository(User).findWhere({
      condition: 'AND',
      rules: [among(idsOf('owner_id')), { property: 'deleted_at', operator: '=', value: null }],
    });
    return projects.map((project) => {
      const texts = LABELS.map(({ label, type, column }) => {
        const item = items.find((each) => each.type === type && each.id === project[column]);
        return [label, item?.value || null];
      });
      const owner = owners.find(({ id }) => id === project.owner_id) ?? null;
      return Object.assign(project, Object.fromEntries(texts), { owner }) as LabelledProject;
    });
  }
}
