/*
 * Adds one root folder, its subfolders and their documents, in that order, because each level
 * stores the id of the one above it.
 */
import type { NewRows } from './new-rows';

/**
 * Each file name holds a single dot, since the split below keeps only the first two parts.
 */
const FOLDERS: Record<string, string[]> = {
  'General Standard': ['Store layout.pdf', 'Shelf plan wall paints.pdf', 'Price labels.pdf'],
  'Control Standard': ['Checklist for store visits.xlsx', 'Photo guide.pdf'],
  'Mass Standard': ['Displays for promotions.pdf'],
  // One without documents.
  Archive: [],
};

/**
 * Every extension used above needs an entry here, or its mime is undefined.
 */
const TYPES: Record<string, string> = {
  pdf: 'application/pdf',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
};

/** The retail standards. */
export function documentRows(rows: NewRows): void {
  const root = rows.add('document_folders', { name: 'Retail Standard', parent_folder_id: null });
  for (const [name, documents] of Object.entries(FOLDERS)) {
    const folder = rows.add('document_folders', { name, parent_folder_id: root.id });
    for (const file of documents) {
      // 'Photo guide.pdf' gives the title 'Photo guide' and the extension 'pdf', while the path
      // keeps the full file name.
      const [title, extension] = file.split('.');
      const path = `/Retail Standard/${name}/${file}`;
      rows.add('documents', {
        name: title,
        path,
        document_full_path: path,
        mime: TYPES[extension],
        folder_id: folder.id,
      });
    }
  }
}
