import { inject, Injectable } from '@angular/core';
import { address, type Address } from '../core/address';
import { DateTimeHelper } from '../core/date-time-helper';
import { environment } from '../core/environment';
import { HttpNativeService } from '../core/http-native.service';
import { HttpFailure, type HttpAnswer } from '../platform/native-http';
import { AccessTokenStore } from '../session/access-token';
import { and, rule, toRequestParams, type RemoteFindParams, type RemoteQuery } from './remote-query';

/**
 * Under this key a row names the columns that stay out of a change. They go only when it leaves: a service needs them to
 * give the row the back end's form.
 */
export const LEFT_OUT = Symbol('left out');

export type RemoteRow = Record<string, unknown>;

/** Lists come in pages. Without that part the answer is the only one. */
interface ListAnswer {
  meta?: { pagination?: { count?: number; total?: number; total_pages?: number }; error?: unknown };
}

/** Statuses by which the back end says that it will not take a change, now or later. */
const REFUSALS = { from: 400, to: 499, but: [401, 408, 429] };

/** Its database turned the change down, whatever the status says. */
const VIOLATION = 'SQLSTATE[23000]: Integrity constraint violation';

const textOf = (failure: unknown) => String((failure as HttpFailure | null)?.error);

/** The back end's word that a request was turned down. Any other failure may have been carried out all the same. */
export function isRefusal(error: unknown): error is HttpFailure {
  const status = (error as HttpFailure | null)?.status ?? 0;
  const isRefused = status >= REFUSALS.from && status <= REFUSALS.to && !REFUSALS.but.includes(status);
  return isRefused || textOf(error).includes(VIOLATION);
}

const UPLOAD = /\/[\da-f-]{36}\/attachments$/i;

/** Whether it was a file on its way to its record that failed. */
export const isUpload = (error: unknown): boolean => UPLOAD.test((error as HttpFailure | null)?.url ?? '');

/**
 * By these words the back end says that it had a row of this uuid and deleted it: it never takes the uuid again. Another
 * value may be taken as well, such as an e-mail address, and the uuid may then stand in the statement that it quotes.
 */
export const saysTaken = (failure: unknown, uuid: unknown): boolean =>
  textOf(failure).includes(`Duplicate entry '${String(uuid)}`);

/** Nothing gets through until the user has logged in again. */
export const isLoginOver = (error: unknown): boolean => (error as HttpFailure | null)?.status === 401;

/** Nothing more gets through: neither this request nor the next one. */
export function isConnectionLost(error: unknown): boolean {
  return [0, -1, -4, 503, 504].includes((error as HttpFailure | null)?.status ?? NaN);
}

/** How the pages of proxies and public networks begin. */
const PAGE = /^\s*(<!doctype html|<html)/i;

/** The mobile API. An answer that is not what was asked for is a failure, whatever its status. */
@Injectable({ providedIn: 'root' })
export class RemoteApi {
  private readonly http = inject(HttpNativeService);
  private readonly token = inject(AccessTokenStore);

  /** The address of a resource, or of what `names` lead to there. */
  url(path: string, ...names: (string | number)[]): Address {
    return address(`${environment.api.baseUrl}/${environment.api.prefix}`, ...path.split('/'), ...names);
  }

  /** One page as text, with the back end's time as the moment from which later changes are still unread. */
  async page(url: Address, params: RemoteFindParams): Promise<{ text: string; date: string | null }> {
    const answer = await this.answer((headers) => this.http.get(url, toRequestParams(params), headers));
    return { text: withData(answer.data), date: serverTime(answer) };
  }

  /** The rows of all pages, for reads that are known to be small enough to hold. */
  async rows(url: Address, params: RemoteFindParams): Promise<RemoteRow[]> {
    const answer = parse((await this.page(url, params)).text, url);
    const rows = listIn<RemoteRow>(answer, url);
    const page = params.page ?? 1;
    if (page >= ((answer as ListAnswer).meta?.pagination?.total_pages ?? 1)) return rows;
    return [...rows, ...(await this.rows(url, { ...params, page: page + 1 }))];
  }

  /** How many rows a list has, where the back end tells. */
  async count(url: Address, params: RemoteFindParams): Promise<number | undefined> {
    const answer = parse((await this.page(url, { ...params, limit: 1 })).text, url) as ListAnswer | null;
    return answer?.meta?.pagination?.total;
  }

  /** A list of any of the back ends, bare or in `data`. The parameters are sent as they are. */
  async list<Item = RemoteRow>(url: Address, params: Record<string, string> = {}): Promise<Item[]> {
    const { data } = await this.answer((headers) => this.http.get(url, params, headers));
    return listIn<Item>(parse(data, url), url);
  }

  /**
   * The same where the back end leaves out the body when it lists nothing. A gateway says nothing as well, so that counts
   * only while the main back end is reached. Of another one, such as that of the cases, this tells only that there is a
   * network.
   */
  async listOrSilence<Item = RemoteRow>(url: Address, params: Record<string, string>): Promise<Item[]> {
    const { data } = await this.answer((headers) => this.http.get(url, params, headers));
    if (data) return listIn<Item>(parse(data, url), url);
    if (!(await this.isReached())) throw unreadable(url);
    return [];
  }

  /** A record of any form, bare or in `data`; an empty one where there is no body. `further` are more headers. */
  async record(url: Address, params: Record<string, string>, further: Record<string, string>): Promise<RemoteRow> {
    const { data } = await this.answer((headers) => this.http.get(url, params, { ...headers, ...further }));
    const answer = (data ? parse(data, url) : {}) as RemoteRow;
    return (answer['data'] ?? answer) as RemoteRow;
  }

  async find(url: Address, uuid: string, params: RemoteFindParams = {}): Promise<RemoteRow> {
    const query = toRequestParams(params);
    const answer = await this.answer((headers) => this.http.get(address(url, uuid), query, headers));
    return rowOf(answer, url, uuid);
  }

  /**
   * The row, or nothing when it is gone. That is certain only where the back end also lists no such row: a gateway answers
   * with 404 as well, and what was changed here would be given up for nothing.
   */
  async findIfThere(url: Address, uuid: string): Promise<RemoteRow | null> {
    return this.find(url, uuid).catch(async (failure: HttpFailure) => {
      if (failure.status !== 404) throw failure;
      const rows = await this.search(url, and(rule('uuid', 'equal', uuid, 'string')));
      return rows.find((row) => row['uuid'] === uuid) ?? null;
    });
  }

  /** Looks for rows before something is sent. A refusal says nothing about them: then all counts as not known, and is tried again. */
  async search(url: Address, query: RemoteQuery): Promise<RemoteRow[]> {
    return this.rows(url, { query, limit: 50 }).catch((error: HttpFailure) => {
      throw isRefusal(error) ? unreadable(url) : error;
    });
  }

  async exists(url: Address, uuid: string): Promise<boolean> {
    return !!(await this.findIfThere(url, uuid));
  }

  /** Changes the row, or creates it when the back end does not know it yet. */
  async update(url: Address, uuid: string, row: RemoteRow): Promise<RemoteRow> {
    const leftOut = (Reflect.get(row, LEFT_OUT) ?? []) as string[];
    const change = Object.fromEntries(Object.entries(row).filter(([name]) => !leftOut.includes(name)));
    return rowOf(await this.change((headers) => this.http.patch(address(url, uuid), change, headers)), url, uuid);
  }

  /** Creates the row. The back end may give it a uuid of its own. `include` names what the answer brings along. */
  async insert(url: Address, row: RemoteRow, include?: string): Promise<RemoteRow> {
    const asked = include ? `${url}?include=${include}` : url;
    return rowOf(await this.change((headers) => this.http.post(asked, row, headers)), url);
  }

  /** Has something done with a row, such as its approval requested; resolves to the row as it is then. */
  async ask(url: Address, uuid: string, what: string, body: object): Promise<RemoteRow> {
    return rowOf(await this.change((headers) => this.http.put(address(url, uuid, what), body, headers)), url, uuid);
  }

  /** Has something done that no answer is defined for: any is a yes, but for a page and for an error. */
  async tell(url: Address, body: object): Promise<void> {
    checkYes(await this.change((headers) => this.http.post(url, body, headers)), url);
  }

  /** Done as well when the row was gone already. Any answer is a yes, as in `tell`, but a gateway's silence is none. */
  async delete(url: Address, uuid: string): Promise<void> {
    try {
      const answer = await this.answer((headers) => this.http.delete(address(url, uuid), {}, headers));
      if (!answer) return;
      checkYes(answer, url);
      if (!answer.data && answer.status !== 204 && !(await this.isReached())) throw unreadable(url);
    } catch (error) {
      const { status } = error as HttpFailure;
      if (status === 422 || (status === 404 && !(await this.exists(url, uuid)))) return;
      throw error;
    }
  }

  /**
   * What an answer with a page means, or a change that was answered with 404. So does a gateway answer that does not find
   * the back end, or lets nobody through: then nobody has refused anything, and all is tried again soon. Where only this
   * request is answered so, it was refused, and holds up no other.
   */
  async explain(failure: HttpFailure): Promise<HttpFailure> {
    const isPage = PAGE.test(failure.error);
    // A page with 404 says nothing about a row in any case.
    const isDoubtful = failure.status === 404 || (isPage && isRefusal(failure));
    const isLost = isDoubtful && ((isPage && failure.status === 404) || !(await this.isReached()));
    return isLost ? unreadable(failure.url) : failure;
  }

  /** Sends a request with the login. */
  private async answer<Answer>(send: (headers: Record<string, string>) => Promise<Answer>): Promise<Answer> {
    const headers = { 'Content-Type': 'application/json', ...(await this.token.authorization()) };
    return send(headers).catch(async (failure: HttpFailure) => {
      throw PAGE.test(failure.error) ? await this.explain(failure) : failure;
    });
  }

  private change(send: (headers: Record<string, string>) => Promise<HttpAnswer>): Promise<HttpAnswer> {
    return this.answer(send).catch(async (failure: HttpFailure) => {
      throw failure.status === 404 ? await this.explain(failure) : failure;
    });
  }

  /** Whether the back end answers the question that it has an answer for whatever it holds. */
  private async isReached(): Promise<boolean> {
    const answer = this.http.get(this.url('whoami'), {}, await this.token.authorization());
    return answer.then(
      ({ data }) => !!data && !PAGE.test(data),
      (error: HttpFailure) => !isConnectionLost(error) && error.status !== 404 && !PAGE.test(error.error),
    );
  }
}

function serverTime({ headers }: HttpAnswer): string | null {
  const instant = Date.parse(headers['date'] ?? '');
  return Number.isNaN(instant) ? null : DateTimeHelper.toSqlDateTimeString(instant);
}

/** The row that was asked for or sent, bare or in `data`. An answer without content has none. */
function rowOf({ status, data }: HttpAnswer, url: string, uuid?: string): RemoteRow {
  if (status === 204) return {};
  const answer = parse(data, url) as RemoteRow | null;
  const row = (answer?.['data'] ?? answer) as RemoteRow | null;
  if (!row?.['uuid'] || row['uuid'] !== (uuid ?? row['uuid'])) throw unreadable(url);
  return row;
}

/** An empty page may come without `data`. Only its count says so: an error may come in `meta` as well. */
function withData(text: string): string {
  // A long list is not taken apart here.
  if (/"data"\s*:\s*\[/.test(text)) return text;
  try {
    const { data, meta, ...rest } = JSON.parse(text) as { data?: unknown } & ListAnswer;
    const isEmpty = !data && meta?.pagination?.count === 0 && !meta.error && !('error' in rest);
    return isEmpty ? JSON.stringify({ data: [], meta }) : text;
  } catch {
    return text;
  }
}

function checkYes({ data }: HttpAnswer, url: string): void {
  if (PAGE.test(data)) throw unreadable(url);
  if (namesError(data)) throw new HttpFailure(500, data, url);
}

function namesError(text: string): boolean {
  try {
    return !!(JSON.parse(text) as { error?: unknown } | null)?.error;
  } catch {
    return false;
  }
}

function listIn<Item>(answer: unknown, url: string): Item[] {
  const list = (answer as { data?: unknown } | null)?.data ?? answer;
  if (!Array.isArray(list)) throw unreadable(url);
  return list as Item[];
}

function parse(text: string, url: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw unreadable(url);
  }
}

/** A login page of a public network or a cut-off body: counts as no answer, so that the job tries again. */
export const unreadable = (url: string) => new HttpFailure(-1, 'The answer is not what was asked for', url);
