import { sameEnds } from '../../../sync/join-texts';

/** Tags, and before, between and after them the texts. */
const piecesOf = (html: string): string[] => html.split(/(<[^>]*>)/);

const elementsOf = (html: string): string =>
  html
    .match(/<\/?[\w!-]*/g)
    ?.join('')
    .toLowerCase() ?? '';

/**
 * What the user makes of a stored text. The editor tidies up all of it, as to `shown`, and gives `now` after a change: only
 * what differs between these two is his. The rest stays as it was stored, or what others write there meanwhile would count
 * as written in the same place.
 */
export function keptMarkup(stored: string, shown: string, now: string): string {
  if (elementsOf(stored) !== elementsOf(shown)) return now;
  const [kept, before, after] = [stored, shown, now].map(piecesOf);
  const [start, end] = sameEnds(before, after);
  const changed = after.slice(start, after.length - end);
  return [...kept.slice(0, start), ...changed, ...kept.slice(kept.length - end)].join('');
}
