import { mayBeSent, unsent } from '../../sync/row-markers';

/**
 * Answers whose question has a better one in the same response, each with whether it has changes to be sent: the rule
 * is that of every read. One whose push may have arrived stays; else the latest, and of two as late the one from here.
 */
export const REPLACED_ANSWERS = `
  SELECT uuid, is_unsent FROM (
    SELECT uuid, ${unsent('answer')} AS is_unsent, row_number() OVER (
      PARTITION BY survey_response_uuid, survey_question_id
      ORDER BY ${mayBeSent('answer')} DESC, updated_at DESC, ${unsent('answer')} DESC, uuid
    ) AS place
    FROM survey_answers AS answer
    WHERE deleted_at IS NULL AND survey_response_uuid IS NOT NULL AND survey_question_id IS NOT NULL
  ) WHERE place > 1`;

/** Gives the photos of replaced answers to those that stayed, also the ones that came only now. */
export const MOVE_PHOTOS = `
  UPDATE attachments SET related_model_uuid = kept.uuid
  FROM survey_answers AS replaced JOIN survey_answers AS kept
    ON kept.survey_response_uuid = replaced.survey_response_uuid
    AND kept.survey_question_id = replaced.survey_question_id AND kept.deleted_at IS NULL
  WHERE replaced.uuid = attachments.related_model_uuid AND replaced.deleted_at IS NOT NULL`;
