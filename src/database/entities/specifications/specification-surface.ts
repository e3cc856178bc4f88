import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';
import type { MergeRules } from '../../merge-rules';
import type { SpecificationSurfacePreTreatment } from './specification-surface-pre-treatment';

/** One cell of a maintenance scheme: what is due in that year, if anything. */
export interface MaintenanceYear {
  year: number;
  value?: string | null;
}

export const specificationSurfaces = syncableTable(
  'specification_surfaces',
  {
    specification_building_part_uuid: text(),
    name: text(),
    m2: integer(),
    painting_system_id: integer(),
    painting_system_name: text(),
    painting_system_description: text(),
    top_coat_name: text(),
    alternative_painting_system_id: integer(),
    alternative_painting_system_name: text(),
    alternative_painting_system_description: text(),
    alternative_top_coat_name: text(),
    comments: text(),
    warranty: integer(),
    /** A scheme: {"2026":"A","2031":"C"}. */
    maintenance_years: text(),
    alternative_maintenance_years: text(),
  },
  ['specification_building_part_uuid'],
);

/** The marks of a scheme by their year. A text that cannot be read is none. */
export function schemeIn(text: string | null | undefined): Record<string, string> | undefined {
  try {
    const scheme: unknown = JSON.parse(text || 'null');
    return scheme && typeof scheme === 'object' && !Array.isArray(scheme) ? { ...scheme } : undefined;
  } catch {
    return undefined;
  }
}

/** One surface of a building part of a specification. */
export class SpecificationSurface extends entity(specificationSurfaces) {
  static readonly merging: MergeRules = {
    together: [
      {
        choice: ['painting_system_id'],
        columns: [
          'painting_system_name',
          'painting_system_description',
          'top_coat_name',
          'warranty',
          'maintenance_years',
        ],
      },
      {
        choice: ['alternative_painting_system_id'],
        columns: [
          'alternative_painting_system_name',
          'alternative_painting_system_description',
          'alternative_top_coat_name',
          'alternative_maintenance_years',
        ],
      },
    ],
  };

  declare maintenance_years_array?: MaintenanceYear[];
  declare alternative_maintenance_years_array?: MaintenanceYear[];
  declare preTreatments?: SpecificationSurfacePreTreatment[];
  /** By which filter options the painting system of an unfinished surface was picked. */
  declare filterOptions?: readonly number[];

  /** Years without a value are left out; a single blank is a value, it marks the end of a scheme. */
  maintenanceSchemeToString(cells: MaintenanceYear[]): string {
    // Objects keep whole numbers as keys in rising order, so the years need no sorting.
    return JSON.stringify(
      Object.fromEntries(cells.filter(({ value }) => value).map(({ year, value }) => [year, value])),
    );
  }

  /** One cell for each of the given years, or for each year of the scheme that has a value. */
  maintenanceSchemeToObject(text: string | null | undefined, years: number[] = []): MaintenanceYear[] {
    const scheme = schemeIn(text);
    if (!scheme) return [];
    if (years.length) return years.map((year) => ({ year, value: scheme[year] }));
    return Object.entries(scheme).flatMap(([year, value]) => (value ? { year: Number(year), value } : []));
  }
}
