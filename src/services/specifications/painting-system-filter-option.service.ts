import { Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { PaintingSystemFilterOption } from '../../database/entities/specifications/painting-system-filter';
import { joinById } from '../../database/where-query';

const FILTER = joinById('painting_system_filters', ['painting_system_filter']);

/** The options by which painting systems are found. */
@Injectable({ providedIn: 'root' })
export class PaintingSystemFilterOptionService extends BaseLocalModelService<PaintingSystemFilterOption> {
  readonly modelType = PaintingSystemFilterOption;
  readonly tableAlias = 'painting_system_filter_option';

  /** All options under the names of their filters. */
  async getPSFilterOptionsGroupedByFilterGroup(): Promise<Map<string, PaintingSystemFilterOption[]>> {
    const groups = new Map<string, PaintingSystemFilterOption[]>();
    for (const option of await this.findLocalP(undefined, FILTER)) {
      const name = option.painting_system_filter_name ?? '';
      groups.set(name, [...(groups.get(name) ?? []), option]);
    }
    return groups;
  }

  /** The ids of the options that each of the painting systems has; those without any are left out. */
  async getOptionsOfPaintingSystems(paintingSystemIds: number[]): Promise<Map<number, number[]>> {
    const rows = await this.databaseService.rows({
      sql:
        'SELECT painting_system_id, json_group_array(painting_system_filter_option_id) ' +
        'FROM paint_sys_paint_sys_filter_opt WHERE deleted_at IS NULL ' +
        'AND painting_system_id IN (SELECT value FROM json_each(?)) GROUP BY painting_system_id',
      values: [JSON.stringify(paintingSystemIds)],
    });
    return new Map(rows.map(([system, options]) => [system as number, JSON.parse(options as string) as number[]]));
  }
}
