import type { Address } from '../core/address';
import { DateTimeHelper } from '../core/date-time-helper';
import { unreadable, type RemoteApi } from './remote-api.service';
import { splitLongLists, type RemoteFindParams } from './remote-query';
import type { PageInfo, StagedRows } from './staged-rows';

export interface ReadTime {
  /** When the read began, by the back end's clock: the next one starts there. */
  start: string;
  /** False when a row may have slipped past between two pages, because another one before it was deleted. */
  whole: boolean;
}

/** Reads all pages of some queries, one after another, and puts their rows beside the tables. */
export async function readPages(
  ask: (params: RemoteFindParams) => ReturnType<RemoteApi['page']>,
  url: Address,
  queries: RemoteFindParams[],
  rows: StagedRows,
  onPage: (page: PageInfo) => void,
): Promise<ReadTime> {
  const parts = queries.flatMap(splitLongLists);
  let start = '';
  let whole = true;
  let first: { total: number; date: string } | undefined;
  let next = parts.length ? ask(parts[0]) : undefined;
  while (next) {
    const asked = DateTimeHelper.utcSqlDateTimeString();
    const { text, date } = await next;
    start ||= date ?? asked;
    const page = await rows.receive(text);
    if (!page) throw unreadable(url);
    const isLast = page.currentPage >= page.totalPages;
    if (isLast) parts.shift();
    next = parts.length ? ask(isLast ? parts[0] : { ...parts[0], page: page.currentPage + 1 }) : undefined;
    // The next page travels while this one is taken apart; if that fails, nobody waits for it any more.
    next?.catch(() => undefined);
    await rows.unpack();
    onPage(page);
    if (page.total === null) continue;
    first ??= { total: page.total, date: date ?? asked };
    // What was created meanwhile hides in the total what was deleted.
    const created = isLast && page.currentPage > 1 ? await rows.countCreated(first.date) : 0;
    if (page.total < first.total + created) whole = false;
    if (isLast) first = undefined;
  }
  return { start, whole };
}
