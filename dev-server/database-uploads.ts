import { Hono } from 'hono';
import type { Backend } from './backend-parts';
import type { SignedIn } from './signed-in';
import { Refusal } from './refusal';

export function databaseUploads(backend: Backend): Hono<SignedIn> {
  return new Hono<SignedIn>().post('/application-crash-reports', async (c) => {
    const form = await c.req.parseBody();
    const text = (name: string) => String(form[name] ?? '');
    const file = form['file'];
    if (!(file instanceof File)) throw new Refusal(422, 'The file is missing.');
    backend.databaseUploads.push({
      application: text('application'),
      title: text('attachment_title'),
      description: text('attachment_description'),
      file,
    });
    return c.json({ data: { title: text('attachment_title'), size: file.size } }, 201);
  });
}
