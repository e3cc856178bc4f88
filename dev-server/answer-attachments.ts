import { Hono } from 'hono';
import { AttachmentType } from '../src/database/entities/system/attachment';
import type { BackendData } from './data';
import type { SignedIn } from './signed-in';
import type { Row } from './table';

/** The photos that a user added to his survey answers, changed since a date. */
export function answerAttachments(data: BackendData): Hono<SignedIn> {
  return new Hono<SignedIn>().get('/survey-answers/attachments/:user', (c) => {
    const since = c.req.query('since') ?? '';
    const photos = data
      .table('attachments')
      .where('owner_id', Number(c.req.param('user')))
      .filter((row) => row['type_id'] === AttachmentType.OTHER);
    const answers = new Map<unknown, Row>();
    for (const answer of photos.length ? data.rows('survey_answers') : []) {
      for (const photo of namedPhotos(answer['answer'])) answers.set(photo, answer);
    }
    // A photo arrives before the answer that names it, so it counts as changed with its answer.
    const found = photos.flatMap((photo) => {
      const answer = answers.get(photo.uuid);
      const isChanged = answer && (photo.updated_at >= since || answer.updated_at >= since);
      return isChanged ? { ...photo, survey_answer_uuid: answer.uuid } : [];
    });
    return c.json({ data: found });
  });
}

/** An answer with photos is the list of their uuids; a device may send the list as its JSON text. */
function namedPhotos(answer: unknown): unknown[] {
  if (typeof answer !== 'string') return Array.isArray(answer) ? answer : [];
  return answer.startsWith('[') ? namedPhotos(JSON.parse(answer)) : [];
}
