import { DateTimeHelper } from '../../core/date-time-helper';
import type { Statement } from '../../database/connection';
import { CHANGED } from '../../database/local-table';

/** The uuids of the photos that an answer consists of, as JSON; a text that is no list has none. */
export const photoList = (answer: string): string => `json(iif(json_valid(${answer}.answer), ${answer}.answer, '[]'))`;

const GIVEN = 'SELECT value FROM json_each(?2)';

/**
 * Brings some photos into the lists of their answers, under the uuids that the back end has given them, and takes the
 * deleted ones out. Entries of other photos stay: their rows need not be on this device. A list that differs then
 * counts as edited.
 */
export function listPhotos(photos: string[]): Statement {
  const sql = `
    UPDATE survey_answers SET answer = made.list, ${CHANGED}
    FROM (
      SELECT owner.uuid AS owner_uuid, ${photoList('owner')} AS before, (
        SELECT json_group_array(entry) FROM (
          SELECT value AS entry FROM json_each(${photoList('owner')}) WHERE value NOT IN
            (SELECT ifnull(remote_uuid, '') FROM attachments WHERE uuid IN (${GIVEN}) AND deleted_at IS NOT NULL)
          UNION ALL
          SELECT remote_uuid FROM attachments AS photo
          WHERE uuid IN (${GIVEN}) AND related_model_uuid = owner.uuid AND deleted_at IS NULL
            AND ifnull(remote_uuid, '') <> '' AND remote_uuid NOT IN (SELECT value FROM json_each(${photoList('owner')}))
        )
      ) AS list
      FROM survey_answers AS owner
      WHERE owner.uuid IN (SELECT related_model_uuid FROM attachments WHERE uuid IN (${GIVEN}))
    ) AS made
    WHERE survey_answers.uuid = made.owner_uuid AND made.list <> made.before`;
  return { sql, values: [DateTimeHelper.utcSqlDateTimeString(), JSON.stringify(photos)] };
}
