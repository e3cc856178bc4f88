/*
 * Defines a table of folders that can nest, each naming its parent by id or holding null there.
 */
import { integer, text } from 'drizzle-orm/sqlite-core';
import { entity, syncableTable } from '../../entity';

export const documentFolders = syncableTable('document_folders', {
  name: text(),
  parent_folder_id: integer(),
});

/** A folder of retail-standard documents. */
export class DocumentFolder extends entity(documentFolders) {}
