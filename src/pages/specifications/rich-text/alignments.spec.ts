/*
 * Runs both conversions in turn, with the DOMParser of jsdom as a global for the test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { alignedByClass, alignedByStyle } from './alignments';

beforeEach(async () => {
  // The package has no types.
  const { JSDOM } = await import('jsdom' as string);
  vi.stubGlobal('DOMParser', new JSDOM().window.DOMParser);
});
afterEach(() => vi.unstubAllGlobals());

it('takes the alignments of a text past the sanitiser and back', () => {
  // Each style is written as the DOM gives it back, with a space and a semicolon, or the round
  // trip would end in another string.
  const text = '<p style="text-align: center;">A</p><ul><li style="text-align: right;">B</li></ul><p>C</p>';
  const passing = alignedByClass(text);
  expect(passing).toBe('<p class="align-center">A</p><ul><li class="align-right">B</li></ul><p>C</p>');
  expect(alignedByStyle(passing)).toBe(text);
});
