/*
 * Runs versionOf over the forms that metadata can take, from a plain list to text that cannot be
 * parsed.
 */
import { expect, it } from 'vitest';
import { Attachment } from '../../../database/entities/system/attachment';
import { versionOf } from './report-version';

// The second case holds JSON within JSON and is parsed twice; "no data" fails at the second
// parsing and gives null.
it.each([
  ['[{"format":"docx"},{"version":2}]', 2],
  ['["[{\\"format\\":\\"docx\\"},{\\"version\\":3}]"]', 3],
  ['[{"format":"docx"}]', null],
  ['["no data"]', null],
  ['{"version":4}', 4],
  [null, null],
])('reads the version of a report from %s', (meta, version) => {
  expect(versionOf(new Attachment({ meta }))).toBe(version);
});
