import { Hono } from 'hono';
import { AttachmentType } from '../src/database/entities/system/attachment';
import type { BackendData } from './data';
import type { SignedIn } from './login';

/** The photos that a user added to his survey answers, changed since a date. */
export function answerAttachments(data: BackendData): Hono<SignedIn> {
  return new Hono<SignedIn>().get('/survey-answers/attachments/:user', (c) => {
    const since = c.req.query('since') ?? '';
    const photos = data
      .table('attachments')
      .where('owner_id', Number(c.req.param('user')))
      .filter((row) => row['type_id'] === AttachmentType.OTHER && row.updated_at >= since);
    if (photos.length === 0) return c.json({ data: [] });
    const answers = new Map<unknown, string>();
    for (const { uuid, answer } of data.rows('survey_answers')) {
      for (const photo of namedPhotos(answer)) answers.set(photo, uuid);
    }
    return c.json({ data: photos.map((row) => ({ ...row, survey_answer_uuid: answers.get(row.uuid) ?? null })) });
  });
}

/** An answer with photos is the list of their uuids; a device may send the list as its JSON text. */
function namedPhotos(answer: unknown): unknown[] {
  if (typeof answer !== 'string') return Array.isArray(answer) ? answer : [];
  return answer.startsWith('[') ? namedPhotos(JSON.parse(answer)) : [];
}
