import { computed, DestroyRef, effect, inject, signal, untracked } from '@angular/core';
import { LoggerService } from '../../core/logger.service';
import type { JoinRelation, WhereGroup, WhereQuery, WhereRule } from '../../database/where-query';
import type { ListState } from '../ui/list-state.component';
import { afterWrites, touches } from './after-writes';

/** What a list needs of the service of its table. */
export interface ListSource<Row> {
  getTableName(): string;
  countWhereP(query: WhereQuery, relations: JoinRelation[]): Promise<number>;
  findLocalWhereP(query: WhereQuery, relations: JoinRelation[]): Promise<Row[]>;
}

/** A value, or a function (a signal too) that is asked at every load. */
type Given<Value> = Value | (() => Value);

export interface PagedListOptions<Row> {
  service: ListSource<Row>;
  /** The list waits while there is none. A new one, told by the signals that it reads, starts the list anew. */
  where: Given<WhereQuery | undefined>;
  /** Adds to each new query what must be read first, such as the ids of a condition. Pages share the answer. */
  complete?: (where: WhereQuery) => Promise<WhereQuery>;
  relations?: JoinRelation[];
  /** Other tables whose writes change what the rows show. */
  tables?: Given<string[]>;
  /** Columns of the table, or `<alias>.<column>` of a joined one. */
  searchColumns?: string[];
  /** Which rows a search finds, where columns alone cannot tell. */
  search?: (term: string) => Promise<WhereRule | undefined>;
  /** Whether "*" in a search stands for any text. */
  wildcards?: boolean;
  /** Nothing can be found yet, whatever is searched for: the list is empty then. */
  isVoid?: () => boolean;
  /** Tells rows apart where a join repeats one on purpose. */
  key?: (row: Row) => unknown;
  /** Completes the rows of a page before they are shown. */
  prepare?: (rows: Row[]) => Row[] | Promise<Row[]>;
}

/** More rows than any table has. */
const ALL = 1e9;

type PageQuery = WhereQuery & { limit: number };

/** The reads that belong to one fresh load. They follow one another; a newer fresh load makes them void. */
class Run {
  last: Promise<void> = Promise.resolve();
  more?: Promise<void>;
  refresh?: Promise<void>;
  cancel!: () => void;
  readonly cancelled = new Promise<void>((resolve) => (this.cancel = resolve));
}

/**
 * The rows of a table, page by page, with a search. Follows the writes to its table without losing the place that the
 * user has scrolled to. No operation fails: `state` and `moreFailed` tell what happened.
 */
export class PagedList<Row extends object> {
  private readonly logger = inject(LoggerService);
  private readonly shown = signal<{ rows: Row[]; term: string; hasMore: boolean }>({
    rows: [],
    term: '',
    hasMore: false,
  });
  private readonly progress = signal<'loading' | 'failed' | 'ready'>('loading');
  private readonly count = signal<number | undefined>(undefined);
  private readonly brokenOff = signal(false);
  private readonly typed = signal('');
  /** The rows shown answer an earlier search or query. */
  private readonly outdated = signal(false);
  /** What the rows shown were read with. */
  private current?: PageQuery;
  private run = new Run();
  private counting = 0;
  /** Rows read so far, repeated ones included: the next page starts here. */
  private offset = 0;
  private visible = false;

  readonly rows = computed(() => this.shown().rows);
  readonly hasMore = computed(() => this.shown().hasMore);
  /** Matching rows; unknown until they are counted. */
  readonly total = this.count.asReadonly();
  readonly term = this.typed.asReadonly();
  /** The rows shown are still those of an earlier search or query. */
  readonly isSearching = computed(() => this.progress() === 'ready' && this.outdated());
  /** The next page could not be read; `loadMore` tries again. */
  readonly moreFailed = this.brokenOff.asReadonly();
  readonly state = computed<ListState>(() => {
    const { rows, term } = this.shown();
    if (this.progress() !== 'ready') return this.progress();
    return rows.length ? 'ready' : term && !this.options.isVoid?.() ? 'no-match' : 'empty';
  });

  constructor(private readonly options: PagedListOptions<Row>) {
    afterWrites(
      (written) =>
        this.visible && touches(written, [options.service.getTableName(), ...(valueOf(options.tables) ?? [])]),
      () => this.visible && void this.refresh(),
    );
    let isFirst = true;
    effect(() => {
      valueOf(options.where);
      untracked(() => {
        if (!isFirst) this.outdated.set(true);
        if (!isFirst && this.visible) void this.load();
      });
      isFirst = false;
    });
    inject(DestroyRef).onDestroy(() => this.leave());
  }

  /** The list comes into view, for the first time or again: then it keeps its place. */
  async enter(): Promise<void> {
    if (this.visible) return;
    this.visible = true;
    return this.progress() === 'ready' ? this.refresh() : this.load();
  }

  /** The list goes out of view: ends the reads under way. Writes wait for the next `enter`. */
  leave(): void {
    this.visible = false;
    this.restart();
  }

  /** Starts again from the first page. The rows shown stay until the new ones are there. */
  load(): Promise<void> {
    this.restart();
    this.outdated.set(true);
    if (this.progress() === 'failed') this.progress.set('loading');
    return this.follow(() => this.readFromStart(false));
  }

  search(term: string): Promise<void> {
    this.typed.set(term);
    return this.load();
  }

  /** Appends the next page. Settles in any case, also when a newer load takes its place. */
  loadMore(): Promise<void> {
    if (!this.hasMore()) return Promise.resolve();
    return (this.run.more ??= this.follow(() => this.readMore()));
  }

  /** All that stands here once somebody has scrolled to the end. */
  async findAll(): Promise<Row[]> {
    await this.run.last;
    if (!this.current || !this.hasMore()) return this.rows();
    const { rows } = await this.read(this.current, 0, ALL);
    return this.unknownOf(rows, []);
  }

  /** Reads again as many rows as are loaded. */
  refresh(): Promise<void> {
    return (this.run.refresh ??= this.follow((run) => {
      // What is written from here on needs another refresh.
      run.refresh = undefined;
      return this.readFromStart(true);
    }));
  }

  readonly key = (row: Row): unknown => {
    const { uuid, id } = row as { uuid?: unknown; id?: unknown };
    return this.options.key?.(row) ?? uuid ?? id ?? row;
  };

  private restart(): void {
    this.run.cancel();
    this.run = new Run();
  }

  private follow(read: (run: Run) => Promise<void>): Promise<void> {
    const run = this.run;
    run.last = run.last.then(async () => {
      if (run === this.run) await read(run);
    });
    return Promise.race([run.last, run.cancelled]);
  }

  private async readFromStart(keepPlace: boolean): Promise<void> {
    const run = this.run;
    const term = this.typed();
    const samePlace = keepPlace && this.progress() === 'ready' && !this.outdated();
    try {
      const query = await this.query(term);
      if (run !== this.run) return;
      if (!query) return this.progress.set('loading');
      const size = samePlace ? Math.max(this.offset, query.limit) : query.limit;
      const page = await this.read(query, 0, size);
      if (run !== this.run) return;
      const rows = this.unknownOf(page.rows, []);
      this.offset = size;
      this.current = query;
      this.outdated.set(false);
      this.shown.set({ rows, term, hasMore: page.hasMore });
      this.brokenOff.set(false);
      this.progress.set('ready');
      // Nobody waits for the count, and a list that ends here needs none. That of another search says nothing here.
      if (!samePlace) this.setTotal(++this.counting, undefined);
      if (page.hasMore) void this.countRows(query);
      else this.setTotal(++this.counting, rows.length);
    } catch (error) {
      if (run !== this.run) return;
      this.report(error);
      // A failed refresh leaves what is there: it is as good as it was before.
      if (samePlace) return;
      this.progress.set('failed');
      this.setTotal(++this.counting, undefined);
    }
  }

  private async readMore(): Promise<void> {
    const run = this.run;
    try {
      const query = this.current;
      // Rows that were inserted meanwhile push known ones into this page: a page of nothing else is passed over.
      let added = 0;
      while (query && !added && this.hasMore()) {
        const { rows, hasMore } = await this.read(query, this.offset, query.limit);
        if (run !== this.run) return;
        this.offset += query.limit;
        const fresh = this.unknownOf(rows, this.rows());
        added = fresh.length;
        this.shown.update((shown) => ({ ...shown, rows: [...shown.rows, ...fresh], hasMore }));
      }
      this.brokenOff.set(false);
    } catch (error) {
      if (run !== this.run) return;
      this.report(error);
      this.brokenOff.set(true);
    } finally {
      run.more = undefined;
    }
  }

  /** One row more than is shown tells whether another page follows. */
  private async read(query: WhereQuery, offset: number, size: number): Promise<{ rows: Row[]; hasMore: boolean }> {
    const found = await this.options.service.findLocalWhereP({ ...query, offset, limit: size + 1 }, this.relations);
    const rows = found.slice(0, size);
    return { rows: (await this.options.prepare?.(rows)) ?? rows, hasMore: found.length > size };
  }

  private async countRows(query: WhereQuery): Promise<void> {
    const turn = ++this.counting;
    try {
      this.setTotal(turn, await this.options.service.countWhereP(query, this.relations));
    } catch (error) {
      this.setTotal(turn, undefined);
      this.report(error);
    }
  }

  private setTotal(turn: number, total: number | undefined): void {
    if (turn === this.counting) this.count.set(total);
  }

  private get relations(): JoinRelation[] {
    return this.options.relations ?? [];
  }

  private async query(term: string): Promise<PageQuery | undefined> {
    const given = valueOf(this.options.where);
    if (!given) return undefined;
    const where = (await this.options.complete?.(given)) ?? given;
    const search =
      term &&
      ((await this.options.search?.(term)) ??
        searchGroup(this.options.searchColumns ?? [], term, this.options.wildcards));
    return { ...where, limit: where.limit || 20, rules: search ? [...where.rules, search] : where.rules };
  }

  /** Joins may repeat a row, and rows move between pages: each is shown once. */
  private unknownOf(rows: Row[], known: Row[]): Row[] {
    const keys = new Set(known.map(this.key));
    return rows.filter((row) => !keys.has(this.key(row)) && keys.add(this.key(row)));
  }

  private report(error: unknown): void {
    void this.logger.error('A list could not be read.', {
      section: 'paged-list',
      table: this.options.service.getTableName(),
      error: String(error),
    });
  }
}

/** Call it where a field of the screen is declared. */
export const pagedList = <Row extends object>(options: PagedListOptions<Row>) => new PagedList(options);

/** Rows with the term in one of the columns. "%" and "_" keep their meaning in patterns. */
export function searchGroup(columns: string[], term: string, wildcards = false): WhereGroup {
  const value = `%${wildcards ? term.replaceAll('*', '%') : term}%`;
  return { condition: 'OR', rules: columns.map((property) => ({ property, operator: 'like', value })) };
}

const valueOf = <Value>(given: Given<Value>): Value => (typeof given === 'function' ? (given as () => Value)() : given);
