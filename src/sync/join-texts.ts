/** Which words and tags of a text were changed, and what stands there now. */
interface Change {
  from: number;
  to: number;
  now: string[];
}

/**
 * A formatted text with what both sides have written, where they changed different places of it; nothing where they
 * changed the same. The text there was made of one of `origins`: of the one from which it differs least.
 */
export function joinTexts(origins: string[], here: string, there: string): string | undefined {
  const versions = [...new Set(origins)].map((text) => {
    const before = wordsOf(text);
    return { before, theirs: changeOf(before, wordsOf(there)) };
  });
  const { before, theirs } = versions.reduce((best, each) => (sizeOf(each.theirs) < sizeOf(best.theirs) ? each : best));
  const mine = changeOf(before, wordsOf(here));
  const [first, last] = [theirs, mine].sort((a, b) => a.from - b.from || a.to - b.to);
  const isTouching = first.to === last.from;
  if (first.to > last.from || (isTouching && isWord(first.now.at(-1)) && isWord(last.now[0]))) return undefined;
  // Some of mine may have arrived without an answer: it must not stand there twice.
  const added = mine.now.join('');
  if (versions.length > 1 && (isTouching || (added && there.includes(added)))) return undefined;
  const between = before.slice(first.to, last.from);
  return [before.slice(0, first.from), first.now, between, last.now, before.slice(last.to)].flat().join('');
}

const wordsOf = (text: string): string[] => text.split(/(<[^>]*>|\s+)/).filter(Boolean);

const isWord = (text = ''): boolean => /^[^<\s]/.test(text);

const sizeOf = ({ from, to, now }: Change): number => to - from + now.length;

function changeOf(before: string[], now: string[]): Change {
  const most = Math.min(before.length, now.length);
  let [from, same] = [0, 0];
  while (from < most && before[from] === now[from]) from++;
  while (same < most - from && before.at(-1 - same) === now.at(-1 - same)) same++;
  return { from, to: before.length - same, now: now.slice(from, now.length - same) };
}
