import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const paintingSystemFilters = syncableTable('painting_system_filters', {
  code: text(),
  name: text(),
});

/** A group of filter options. */
export class PaintingSystemFilter extends entity(paintingSystemFilters) {}

export const paintingSystemFilterOptions = syncableTable('painting_system_filter_options', {
  painting_system_filter_id: integer(),
  code: text(),
  name: text(),
});

export class PaintingSystemFilterOption extends entity(paintingSystemFilterOptions) {
  /** There only when a read joined the filter. */
  declare painting_system_filter_name?: string | null;
}

export const paintSysPaintSysFilterOpt = syncableTable(
  'paint_sys_paint_sys_filter_opt',
  {
    painting_system_id: integer(),
    painting_system_filter_option_id: integer(),
  },
  ['painting_system_id'],
);

/** A painting system that matches a filter option. */
export class PaintSysPaintSysFilterOpt extends entity(paintSysPaintSysFilterOpt) {}
