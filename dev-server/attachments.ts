import { Hono } from 'hono';
import { AttachmentType, SpecificationAttachmentType } from '../src/database/entities/system/attachment';
import type { BackendData } from './data';
import type { SignedIn } from './signed-in';
import { onePage } from './one-page';
import { picture } from './picture';
import { Refusal } from './refusal';
import type { Row } from './table';

/** Uploaded files by the uuids of their attachments. */
export type AttachmentFiles = Map<string, File>;

/** Takes the files of the table "attachments"; its rows are read, changed and deleted as any others. */
export function attachments(data: BackendData, files: AttachmentFiles): Hono<SignedIn> {
  const app = new Hono<SignedIn>();

  app.post('/:resource/:record/attachments', async (c) => {
    const form = await c.req.parseBody();
    const { file, attachment_uuid: uuid, attachment_type_id: type, attachment_meta: meta } = form;
    if (!(file instanceof File) || typeof uuid !== 'string' || !uuid)
      throw new Refusal(422, 'File or uuid is missing.');
    const values = {
      type_id: type,
      meta: meta || null,
      related_model_uuid: c.req.param('record'),
      title: file.name,
      owner_id: c.get('user').id,
    };
    // The same file may come twice, when the answer to the first upload was lost.
    const row = data.row('attachments', uuid)
      ? data.change('attachments', uuid, values)
      : data.insert('attachments', { ...values, uuid });
    files.set(uuid, file);
    return c.json({ data: row }, 201);
  });
  return app;
}

/** Gives the files. Browsers and viewers fetch them without a login. */
export function attachmentDownloads(data: BackendData, files: AttachmentFiles): Hono {
  return new Hono().get('/attachments/:uuid/download', (c) => {
    const row = data.existing('attachments', c.req.param('uuid'));
    // Generated rows have no file.
    const file = files.get(row.uuid) ?? (isPicture(row) ? house(row) : document(row));
    return new Response(file, { headers: { 'Content-Type': file.type || 'application/octet-stream' } });
  });
}

const PICTURES: unknown[] = [
  AttachmentType.PHOTO,
  AttachmentType.ACCOUNT_PRODUCT_CLUSTER,
  SpecificationAttachmentType.SPECIFICATION_PHOTO,
  SpecificationAttachmentType.SPECIFICATION_SURFACE_PHOTO,
  SpecificationAttachmentType.SPECIFICATION_CUSTOMER_LOGO,
];
const isPicture = (row: Row) => PICTURES.includes(row['type_id']);
const house = (row: Row) => new Blob([picture(row.id)], { type: 'image/png' });
const document = (row: Row) => new Blob([onePage(String(row['title']))], { type: 'application/pdf' });
