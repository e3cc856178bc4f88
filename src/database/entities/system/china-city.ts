import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const chinaCities = syncableTable('china_cities', {
  city_code: text(),
  city_name: text(),
  city_class: text(),
  province_code: text(),
  province_name: text(),
  region_code: text(),
  region_name: text(),
  transportation_zone: text(),
  county_code: text(),
  postal_code: text(),
  region_stdlist_id: integer(),
  districts: text(),
});

export class ChinaCity extends entity(chinaCities) {}
