import { Hono } from 'hono';
import type { BackendData } from './data';
import { onePage } from './one-page';

/** The files of the retail standards. Browsers and viewers fetch them without a login. */
export function documents(data: BackendData): Hono {
  return new Hono().get('/documents/:uuid/download', (c) => {
    const document = data.existing('documents', c.req.param('uuid'));
    return new Response(onePage(String(document['name'])), { headers: { 'Content-Type': 'application/pdf' } });
  });
}
