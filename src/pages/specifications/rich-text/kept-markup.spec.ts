/*
 * Compares what `keptMarkup` returns with the stored text in which only the place that the user
 * changed is replaced.
 */
import { expect, it } from 'vitest';
import { keptMarkup } from './kept-markup';

const STORED = '<p style="text-align:center">Wash</p><p><span style="color: red">Sand</span> &amp; fill</p><p>Dry</p>';
const SHOWN = '<p style="text-align: center;">Wash</p><p><span>Sand</span> &amp; fill</p><p>Dry</p>';

it.each([
  ['a word', 'Dry', 'Dry it'],
  ['a paragraph between others', '</p><p><span>', '</p><p>Rinse</p><p><span>', '</p><p><span style="color: red">'],
  ['a paragraph at the end', 'Dry</p>', 'Dry</p><p>Grey</p>'],
  ['nothing', '', ''],
])('leaves the mark-up as it was stored where the user changes %s', (_, before, now, stored = before) => {
  // `stored` is what stands in STORED for `before`, and by default the same. With the paragraph
  // between others, "Rinse" must come before the span that still has its red colour.
  const after = now.replace(before, stored);
  expect(keptMarkup(STORED, SHOWN, SHOWN.replace(before, now))).toBe(STORED.replace(stored, after));
});

it('takes the text of the editor where that has made other elements of it', () => {
  // The stored text never closes its paragraphs, so the tags of both do not match piece by piece.
  expect(keptMarkup('<p>Wash<p>Dry', '<p>Wash</p><p>Dry</p>', '<p>Wash</p><p>Dry it</p>')).toBe(
    '<p>Wash</p><p>Dry it</p>',
  );
});

it('gives all of it back that the user aligns or deletes', () => {
  expect(keptMarkup(STORED, SHOWN, SHOWN.replace('center', 'right'))).toBe(
    STORED.replace('"text-align:center"', '"text-align: right;"'),
  );
  expect(keptMarkup(STORED, SHOWN, '')).toBe('');
});
