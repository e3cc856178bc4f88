import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const documents = syncableTable('documents', {
  name: text().notNull(),
  path: text().notNull(),
  mime: text().notNull(),
  folder_id: integer().notNull(),
  document_full_path: text().notNull(),
});

/** A document file of a folder; its content is fetched by its `uuid` when it is opened. */
export class Document extends entity(documents) {}
