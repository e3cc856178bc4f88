/** Letters that are more than an English one with an accent, each with the letter beside which it is sorted. */
const OTHERS = { Ł: 'l', ł: 'l', Đ: 'd', đ: 'd', Ø: 'o', ø: 'o', Æ: 'a', æ: 'a', Œ: 'o', œ: 'o', ı: 'i' };
/** Latin letters with accents, those of Vietnamese too. */
const RANGES = [
  [0xc0, 0x24f],
  [0x1ea0, 0x1ef9],
];

const accented = RANGES.flatMap(([first, last]) =>
  Array.from({ length: last - first + 1 }, (_, place) => String.fromCharCode(first + place)),
)
  .map((letter) => [letter, letter.normalize('NFD')[0].toLowerCase()])
  .filter(([, plain]) => /[a-z]/.test(plain));
const letters = [...accented, ...Object.entries(OTHERS)];
const LETTERS = letters.map(([letter]) => letter).join('');
const PLAIN = letters.map(([, plain]) => plain).join('');

/**
 * SQL for the place of a name in the alphabet, whatever its case. SQLite puts "Építő" behind "Zoltán": a first letter with
 * an accent counts as the one without. Later ones seldom matter, and would cost as much as the whole read.
 */
export const alphabetical = (name: string): string => {
  const first = `substr(${name}, 1, 1)`;
  const plain = `nullif(substr('${PLAIN}', instr('${LETTERS}', ${first}), 1), '')`;
  return `iif(unicode(${name}) > 127, ifnull(${plain}, ${first}) || lower(substr(${name}, 2)), lower(${name}))`;
};
