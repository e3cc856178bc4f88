/*
 * Declares the table of account groups and its entity class, which builds on
 * `ValidityPeriodEntity`; every column listed here may be null.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, ValidityPeriodEntity, validityTable } from '../../entity';

export const accountGroups = validityTable('account_groups', {
  name: text(),
  purpose: text(),
  type_id: integer(),
  status_id: integer(),
  primary_nrv_brand_id: integer(),
  country_id: integer(),
  account_group_id: integer(),
  visibility_type_id: integer(),
  region_id: integer(),
  parent_id: integer(),
});

export class AccountGroup extends entity(accountGroups, ValidityPeriodEntity) {}
