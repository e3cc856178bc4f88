import type { NewRows } from './new-rows';

const FOLDERS: Record<string, string[]> = {
  'General Standard': ['Store layout', 'Shelf plan wall paints', 'Price labels'],
  'Control Standard': ['Checklist for store visits', 'Photo guide'],
  'Mass Standard': ['Displays for promotions'],
  // One without documents.
  Archive: [],
};

/** The retail standards. */
export function documentRows(rows: NewRows): void {
  const root = rows.add('document_folders', { name: 'Retail Standard', parent_folder_id: null });
  for (const [name, documents] of Object.entries(FOLDERS)) {
    const folder = rows.add('document_folders', { name, parent_folder_id: root.id });
    for (const title of documents) {
      const path = `/Retail Standard/${name}/${title}.pdf`;
      rows.add('documents', {
        name: title,
        path,
        document_full_path: path,
        mime: 'application/pdf',
        folder_id: folder.id,
      });
    }
  }
}
