import { integer, text } from 'drizzle-orm/sqlite-core';
import { readJson } from '../../../core/read-json';
import { entity, jsonText, syncableTable } from '../../entity';

/** Ids of the standard-list items in `type_ids`. */
export enum SpecificationType {
  KIS = 2300001,
  NEN = 2300002,
  WARRANTY = 2300003,
  MAINTENANCE_SCHEME = 2300004,
  VISIT_REPORT = 2300005,
}

/** Values of `version`. */
export enum SpecificationSystemSet {
  PS1 = 1,
  PS2 = 2,
}

export const specifications = syncableTable('specifications', {
  project_id: integer().notNull(),
  name: text(),
  system_set_id: integer(),
  requester_id: integer(),
  type_ids: jsonText(),
  is_open: integer(),
  total_paint_value: integer().default(0),
  fillmora_pro_value: integer().default(0),
  date_advise: text(),
  date_visit: text(),
  date_due: text(),
  visit_notes: text(),
  needs_sync: integer().default(0),
  maintenance_start_year: integer(),
  maintenance_number_of_years: integer(),
  version: integer(),
  approval_status_id: integer(),
  request_approval: integer().default(0),
  recall_approval: integer().default(0),
});

/** A paint specification of a project. */
export class Specification extends entity(specifications) {
  /** The names of its types, joined by commas: there only in lists. */
  declare types?: string;
  /** What it refers to: there only when a read joined it. */
  declare system_set_value?: string | null;
  declare system_set_i18n_key?: string | null;
  declare owner_fullname?: string | null;
  declare requester_fullname?: string | null;
  declare project_name?: string | null;
  declare project_street?: string | null;
  declare project_city?: string | null;
  declare project_province?: string | null;
  declare project_postalcode?: string | null;
  declare project_district?: string | null;
  declare project_state?: string | null;
  declare project_country_value?: string | null;
  declare project_paint_lifecycle_value?: string | null;
  declare photo_uuid?: string | null;
  declare photo_file_path?: string | null;
  declare customer_logo_uuid?: string | null;
  declare customer_logo_file_path?: string | null;

  /** As texts, whether they were stored as numbers or as texts. */
  getTypeIds(): string[] {
    const ids = readJson<unknown>(this.type_ids);
    return Array.isArray(ids) ? ids.map(String) : [];
  }

  setTypeIds(ids: (number | string)[]): void {
    this.type_ids = JSON.stringify(ids);
  }

  hasType(id: SpecificationType): boolean {
    return this.getTypeIds().includes(String(id));
  }

  get hasNen(): boolean {
    return this.hasType(SpecificationType.NEN);
  }

  get hasWarranty(): boolean {
    return this.hasType(SpecificationType.WARRANTY);
  }

  get hasMaintenanceScheme(): boolean {
    return this.hasType(SpecificationType.MAINTENANCE_SCHEME);
  }

  get isVisitReport(): boolean {
    return this.hasType(SpecificationType.VISIT_REPORT);
  }

  /** `is_open` as the choice on the screen takes it: "1" open, "0" completed, empty while nothing was chosen. */
  get status(): string {
    return String(this.is_open ?? '');
  }

  set status(status: string) {
    this.is_open = status ? Number(status) : null;
  }
}
