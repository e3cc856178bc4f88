import { expect, it } from 'vitest';
import { parseErrorMessage } from './parse-error-message';

it.each([
  ['a body record', { status: 422, error: { message: 'The name is taken.' } }, 'The name is taken.'],
  ['a body as JSON text', { status: 422, error: '{"message":"The name is taken."}' }, 'The name is taken.'],
  ['a body in plain text', { status: 502, error: 'Bad gateway' }, 'Bad gateway'],
  ['a body record without a message', { error: { code: 7 } }, ''],
  ['JSON text without a message', { error: '{"code":7}' }, ''],
  ['the JSON text null', { error: 'null' }, ''],
  ['an empty body', { error: '' }, ''],
  ['an empty body of a refused request', { status: 500, error: '', message: 'HTTP 500' }, 'HTTP 500'],
  ['an error of the app itself', new Error('no rows'), 'no rows'],
  ['no error', null, ''],
])('finds the message in %s', (_, error, message) => {
  expect(parseErrorMessage(error)).toBe(message);
});
