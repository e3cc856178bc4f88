/*
 * Plays both sides of report making: the API that lists source documents, gives the data of a
 * specification and accepts the mailing, and the generator that turns a template into a report.
 * The shared DOCUMENTS list ties them together, since an id given out in a link comes back in the
 * template's url and decides the outcome. A generation that succeeds stores an attachment, and
 * send-report looks up such a row by its uuid, so generating comes first.
 */
import { Hono } from 'hono';
import { environment } from '../src/core/environment';
import { ReportAttachmentType, SpecificationAttachmentType } from '../src/database/entities/system/attachment';
import type { Backend } from './backend-parts';
import type { BackendData } from './data';
import { onePage } from './one-page';
import { Refusal } from './refusal';
import { body } from './body';
import { adviceNumber } from './seed/specifications';
import type { SignedIn } from './signed-in';
import { usernameOf } from './tokens';

const { REPORT_TEMPLATE, REPORT_ATTACHMENT } = ReportAttachmentType;
/** What reports are made of. By the second template the generator warns, the third one it refuses. */
const DOCUMENTS = [
  { name: 'Advice, short', type_id: REPORT_TEMPLATE },
  { name: 'Advice with a split tag', type_id: REPORT_TEMPLATE },
  { name: 'Advice with errors', type_id: REPORT_TEMPLATE },
  { name: 'Warranty conditions', type_id: REPORT_ATTACHMENT },
  { name: 'Safety sheet', type_id: REPORT_ATTACHMENT },
  { name: 'References', type_id: REPORT_ATTACHMENT },
].map((document, place) => ({ id: place + 1, ...document }));
/**
 * Picked by place: the second and third documents, with ids 2 and 3. Reordering the list changes
 * which templates warn and fail.
 */
const [, WARNS, REFUSES] = DOCUMENTS;

/** What the mobile API does for the reports of specifications. */
export function reportCalls({ data }: Pick<Backend, 'data'>): Hono<SignedIn> {
  const app = new Hono<SignedIn>();
  app.get('/specification-documents', (c) => {
    // One file per document under the document's own id, so the link alone tells which document is
    // meant.
    const files = (id: number) => ({
      data: [{ links: { uri_full: `${environment.api.baseUrl}/${environment.api.prefix}/attachments/${id}` } }],
    });
    // A row gets one of the two keys, by its type; the other is absent, not empty.
    const rows = DOCUMENTS.map((document) => ({
      ...document,
      [document.type_id === REPORT_TEMPLATE ? 'templates' : 'specificationAttachments']: files(document.id),
    }));
    return c.json({ data: rows });
  });
  app.get('/specifications/:uuid/report-data', (c) => {
    const { id, uuid, name } = data.existing('specifications', c.req.param('uuid'));
    // The query parameters come back unchanged as chapters, so their values are text.
    return c.json({ data: { id, uuid, name, adviceNumber: adviceNumber({ id }), chapters: c.req.query() } });
  });
  app.post('/specifications/:uuid/send-report', async (c) => {
    // Called for the lookup alone; the row is not used.
    data.existing('specifications', c.req.param('uuid'));
    const { to, report_uuid: report } = await body(c.req);
    data.existing('attachments', String(report));
    if (!to) throw new Refusal(422, 'The e-mail has no recipient.');
    // Nothing is mailed or stored.
    return c.json({ success: true });
  });
  return app;
}

/** The files of templates and attachments, which the generator fetches. */
export const reportFiles = (): Hono =>
  new Hono().get('/attachments/rackspace/:id/download', (c) => {
    // The id in the path is text and those in the list are numbers, hence the conversion. It must
    // be one of the listed ids.
    const { name } = DOCUMENTS.find(({ id }) => id === Number(c.req.param('id')))!;
    return new Response(onePage(name), { headers: { 'Content-Type': 'application/pdf' } });
  });

/** The report generator. It takes its time, and only its own token. */
export function reportGenerator(backend: Pick<Backend, 'data' | 'reportSeconds'>): Hono {
  return new Hono().post('/api/v1/document/generate', async (c) => {
    // Checked before the body is read and before the wait, so a wrong token is answered at once.
    if (c.req.header('Authorization') !== `Bearer ${environment.repgen.token}`) throw new Refusal(401, 'Who are you?');
    const { template, document, user } = (await body(c.req)) as Record<string, Record<string, string>>;
    // The failures below take this long too. The seconds are read at each request, so a change on
    // the back end counts from the next one.
    await new Promise((resolve) => setTimeout(resolve, backend.reportSeconds * 1000));
    // This is the user's own login, sent inside the body, apart from the generator's token in the
    // header.
    if (!usernameOf(user['authorization'].replace('Bearer ', ''))) return c.text(refusal('The user is unknown'), 400);
    if (isMadeWith(template, REFUSES)) return c.text(refusal('The template could not be filled'), 400);
    // Comes after both refusals, so a failed generation leaves no attachment. A warning does not
    // stop it: that report is stored as well.
    addReport(backend.data, document['entity_uuid'], document['title']);
    const warning = {
      type: 'tag_split',
      summary: 'A tag is split',
      description: 'The tag {customer} has two formats and stays empty.',
    };
    return c.json({ data: { warnings: isMadeWith(template, WARNS) ? [warning] : [] } });
  });
}

/**
 * The slash before the id matters: without it, id 3 would also fit a url that ends in
 * "13/download".
 */
const isMadeWith = ({ url }: Record<string, string>, { id }: { id: number }) => url.endsWith(`/${id}/download`);

/**
 * The answer is plain text with JSON behind "ERROR: ", so a reader has to cut that prefix before
 * parsing.
 */
function refusal(message: string): string {
  const errors = ['The tag {customer} is not closed', 'The tag {date} is unknown'];
  const properties = { explanation: 'Some tags are wrong.', errors: errors.map((explanation) => ({ properties: { explanation } })) }; // prettier-ignore
  return `ERROR: ${JSON.stringify({ error: { message, properties } })}`;
}

function addReport(data: BackendData, specification: string, title: string): void {
  const type_id = SpecificationAttachmentType.SPECIFICATION_REPORT;
  const { owner_id } = data.existing('specifications', specification);
  const earlier = data.table('attachments').where('related_model_uuid', specification);
  // Counts the reports of this specification alone: after two of them the next is version 3,
  // whatever other attachments it has.
  const version = earlier.filter((row) => row['type_id'] === type_id).length + 1;
  const meta = [{ format: 'docx' }, { version }];
  // The owner is that of the specification, not the user who asked for the report.
  data.insert('attachments', { type_id, title, meta, owner_id, related_model_uuid: specification });
}
