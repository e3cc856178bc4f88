/** Which words and tags of a text were changed, and what stands there now. */
interface Change {
  from: number;
  to: number;
  now: string[];
}

/**
 * A formatted text with what both sides have written, where they changed different places of it; nothing where they
 * changed the same. The text there was made of one of `origins`: of the one with which it has most words in common.
 */
export function joinTexts(origins: string[], here: string, there: string): string | undefined {
  const versions = [...new Set(origins)].map((text) => ({ text, apart: wordsApart(text, there) }));
  const [{ text: before, apart }, next] = versions.sort((a, b) => a.apart - b.apart);
  // Of the wrong one it would have words twice.
  if (next?.apart === apart) return undefined;
  const theirs = changesOf(before, there);
  const isTheirs = (change: Change) => theirs.some((each) => JSON.stringify(each) === JSON.stringify(change));
  const mine = changesOf(before, here).filter((change) => !isTheirs(change));
  const changes = [...theirs, ...mine].sort((a, b) => a.from - b.from || a.to - b.to);
  const isUnclear = (change: Change, place: number) => {
    const after = changes[place + 1] as Change | undefined;
    if (!after || mine.includes(after) === mine.includes(change) || change.to < after.from) return false;
    return change.to > after.from || (isWord(change.now.at(-1)) && isWord(after.now[0]));
  };
  if (changes.some(isUnclear)) return undefined;
  const words = wordsOf(before);
  for (const { from, to, now } of changes.reverse()) words.splice(from, to - from, ...now);
  const joined = words.join('');
  return isPaired(joined) || !isPaired(here) || !isPaired(there) ? joined : undefined;
}

const TAG = /<[^>]*>/;

/** Whether each element that begins in it ends there. */
function isPaired(text: string): boolean {
  const rest = text.replace(/<(br|hr|img)\b[^>]*>|[^<>]+(?=<|$)/g, '');
  const without = rest.replace(/<(\w+)[^>]*><\/\1>/g, '');
  return without === rest ? !rest : isPaired(without);
}

const wordsOf = (text: string): string[] => text.split(/(<[^>]*>|\s+)/).filter(Boolean);

const isWord = (text = ''): boolean => /^[^<\s]/.test(text);

/** How many words and tags only one of both texts has. Spaces say nothing of where a text comes from. */
function wordsApart(one: string, other: string): number {
  const counts = new Map<string, number>();
  const count = (text: string, step: number) => {
    for (const word of wordsOf(text)) if (word.trim()) counts.set(word, (counts.get(word) ?? 0) + step);
  };
  count(one, 1);
  count(other, -1);
  return [...counts.values()].reduce((sum, left) => sum + Math.abs(left), 0);
}

/** How many pieces are the same at the beginning of two texts, and how many of the others at their end. */
export function sameEnds(one: string[], other: string[]): [start: number, end: number] {
  const most = Math.min(one.length, other.length);
  let [start, end] = [0, 0];
  while (start < most && one[start] === other[start]) start++;
  while (end < most - start && one.at(-1 - end) === other.at(-1 - end)) end++;
  return [start, end];
}

/** What changed between pieces that stayed as they were, such as a paragraph, each from its first to its last word. */
function changesOf(before: string, now: string, start = 0): Change[] {
  if (before === now) return [];
  const both = [before, now].map(wordsOf);
  const [from, end] = sameEnds(both[0], both[1]);
  // Whole pieces at both ends need not be looked for, which would take seconds in a long text.
  let [first, last] = [from, end];
  while (first && !both.every((words) => isWord(words[first - 1]) && TAG.test(words[first]))) first--;
  while (last && !both.every((words) => isWord(words.at(-last)) && TAG.test(words.at(-last - 1)!))) last--;
  const [text, textNow] = both.map((words) => words.slice(first, words.length - last).join(''));
  const stands = (piece: string) =>
    [text, textNow].every((each) => {
      const [head, tail, ...further] = each.split(piece);
      // Not as the beginning or the end of a longer word.
      return tail !== undefined && !further.length && !/[^>\s]$/.test(head) && !isWord(tail);
    });
  const pieces = text.split(TAG).filter((piece) => piece.trim());
  const same = pieces.sort((a, b) => b.length - a.length).find(stands);
  if (!same) {
    const [words, wordsNow] = both;
    return [{ from: start + from, to: start + words.length - end, now: wordsNow.slice(from, wordsNow.length - end) }];
  }
  const [[head, tail], [headNow, tailNow]] = [text, textNow].map((each) => each.split(same));
  const next = start + first + wordsOf(head + same).length;
  return [...changesOf(head, headNow, start + first), ...changesOf(tail, tailNow, next)];
}
