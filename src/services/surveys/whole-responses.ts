import { unsent } from '../../sync/row-markers';

/** The condition that an answer has changes that the back end does not have, in itself or in its photos: fixed SQL. */
export const answerUnsent = (answer: string): string =>
  `(${unsent(answer)} OR EXISTS (SELECT 1 FROM attachments AS photo ` +
  `WHERE photo.related_model_uuid = ${answer}.uuid AND ${unsent('photo')}))`;

/** A response and its answers are one thing: unsent when any part is. */
export const responseUnsent = (response: string): string =>
  `(${unsent(response)} OR EXISTS (SELECT 1 FROM survey_answers AS answer ` +
  `WHERE answer.survey_response_uuid = ${response}.uuid AND ${answerUnsent('answer')}))`;
