import { integer, text } from 'drizzle-orm/sqlite-core';
import { readJson } from '../../../core/read-json';
import { entity, jsonText, syncableTable } from '../../entity';

export const surveys = syncableTable('surveys', {
  title: text(),
  project_id: integer(),
  active: integer(),
  channel_id: integer(),
  country_id: integer(),
  type_id: integer(),
  /** JSON list of the store types that the survey is for; null for surveys of visits and campaigns. */
  sfa_store_types_ids: jsonText(),
});

/** A questionnaire, for stores of some types or for visits and campaigns. */
export class Survey extends entity(surveys) {
  constructor(record?: object) {
    super(record);
    this.convertStoreTypes();
  }

  get store_type_ids(): number[] | null {
    return readJson<number[]>(this.sfa_store_types_ids) ?? null;
  }

  /**
   * A survey for no store type is one of visits and campaigns. Done when the record is taken over, not in the hooks:
   * these run only for rows that differ, and an empty list must not make a stored null look changed.
   */
  convertStoreTypes(): void {
    const given: unknown = this.sfa_store_types_ids;
    if (Array.isArray(given) && !given.length) this.sfa_store_types_ids = null;
  }
}
