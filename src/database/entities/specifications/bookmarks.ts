import { integer } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

// What a user bookmarked in the catalogue: one row for each user and item.

export const userPaintingSystem = syncableTable('user_painting_system', {
  user_id: integer(),
  painting_system_id: integer(),
});

export class UserPaintingSystem extends entity(userPaintingSystem) {}

export const userPreTreatment = syncableTable('user_pre_treatment', {
  user_id: integer(),
  pre_treatment_id: integer(),
});

export class UserPreTreatment extends entity(userPreTreatment) {}

export const userSection = syncableTable('user_section', {
  user_id: integer(),
  section_id: integer(),
});

export class UserSection extends entity(userSection) {}
