import { dateWords } from '../../core/date-words';

/** "23 December", or the parts that are asked for, as a language writes them. The year is that of our calendar. */
export const dayInWords = (
  day: string,
  language: string,
  parts: Intl.DateTimeFormatOptions = { month: 'long', day: 'numeric' },
) => dateWords(new Date(day), language, parts);
