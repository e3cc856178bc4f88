import { Refusal } from './refusal';

export type FaultKind =
  | 'delay'
  | 'offline'
  | 'not-processed'
  | 'answer-lost'
  | 'timeout'
  | 'html'
  | 'proxy'
  | 'cut-off'
  | 'error-record'
  | 'silent'
  | 'terse'
  | 'own-uuids'
  | 401
  | 403
  | 404
  | 422
  | 500
  | 503;

export interface Fault {
  kind: FaultKind;
  /** Method, part of the path or both, "*" for anything: "PATCH accounts/*". Missing: every request. */
  match?: string;
  /** How many requests it meets; missing: all until it is taken away. */
  times?: number;
  /** How many fitting requests go well first. */
  after?: number;
  /** Length of a delay. */
  seconds?: number;
  /** With which a proxy answers; missing: 404. */
  status?: number;
}

/** There is no answer. A server ends the connection, or keeps it open and silent when `silent` is set. */
export class ConnectionLost extends Error {
  constructor(readonly silent = false) {
    super(silent ? 'The back end does not answer.' : 'The connection was lost.');
  }
}

/** What the back end answers to the request, or to another one in its place. */
type Answer = (request?: Request) => Promise<Response>;

type Behaviour = (answer: Answer, fault: Fault, request: Request) => Promise<Response>;

const LOGIN_PAGE = '<!doctype html><title>Guest network</title><h1>Welcome</h1><p>Accept the terms to go online.</p>';

const PROXY_PAGE = '<html><head><title>Proxy</title></head><body><h1>No access</h1></body></html>';

const lost = async (silent = false): Promise<Response> => {
  throw new ConnectionLost(silent);
};

const BEHAVIOUR: Record<Exclude<FaultKind, number>, Behaviour> = {
  delay: async (answer, { seconds = 2 }) => {
    await new Promise((resolve) => setTimeout(resolve, seconds * 1000));
    return answer();
  },
  offline: () => lost(),
  'not-processed': () => lost(),
  'answer-lost': async (answer) => {
    await answer();
    return lost();
  },
  // What takes too long for the caller is stored all the same.
  timeout: async (answer) => {
    await answer();
    return lost(true);
  },
  html: async () => new Response(LOGIN_PAGE, { headers: { 'Content-Type': 'text/html' } }),
  proxy: async (_, { status = 404 }) => new Response(PROXY_PAGE, { status, headers: { 'Content-Type': 'text/html' } }),
  'cut-off': async (answer) => {
    const response = await answer();
    const text = await response.text();
    const headers = new Headers(response.headers);
    headers.delete('Content-Length');
    return text ? new Response(text.slice(0, text.length / 2), { status: response.status, headers }) : lost();
  },
  'error-record': async () => Response.json({ error: { code: 'E_UNAVAILABLE', message: 'Try again later.' } }),
  silent: async () => new Response(''),
  // No fault, but as little as an app has to be content with: no word of what is empty, not there or was deleted.
  terse: async (answer, _, request) => {
    const response = await answer();
    if (request.method === 'DELETE' && response.ok) return new Response('', { headers: response.headers });
    const text = await response.clone().text();
    const [isEmpty, pages] = /^{"data":\[\],?(.*)}$/.exec(text) ?? [];
    if (isEmpty) return new Response(pages && `{${pages}}`, { headers: response.headers });
    if (!text.startsWith('{"data":[')) return response;
    return Response.json(JSON.parse(text, (_key, value) => value ?? undefined));
  },
  // No fault either: a new row gets another uuid than it came with.
  'own-uuids': async (answer, _, request) => {
    const { uuid, ...row } = await rowIn(request);
    const { url, method, headers } = request;
    return answer(uuid && isNew(row) ? new Request(url, { method, headers, body: JSON.stringify(row) }) : request);
  },
};

/** Nothing of an upload. */
const rowIn = (request: Request): Promise<Record<string, unknown>> =>
  request
    .clone()
    .json()
    .catch(() => ({}));

/** A visit that travels with its time was made on a device, which goes on naming it by its uuid. */
const isNew = (row: object) => !('calendar_event' in row) && !Reflect.get(row, 'id');

/** Makes the back end misbehave on request. */
export class Faults {
  /** How many requests each kind of fault met. */
  readonly met = new Map<FaultKind, number>();
  private rules: (Fault & { seen: number })[] = [];

  list(): Fault[] {
    return this.rules.map(({ seen: _, ...fault }) => fault);
  }

  add(fault: Fault): void {
    if (typeof fault.kind !== 'number' && !Object.hasOwn(BEHAVIOUR, fault.kind)) {
      throw new Refusal(422, `There is no fault "${fault.kind}".`);
    }
    this.rules.push({ ...fault, seen: 0 });
  }

  clear(): void {
    this.rules = [];
  }

  /** The answer, or what the first fitting fault makes of it. */
  async answer(request: Request, answer: Answer): Promise<Response> {
    const fault = this.rules.find((rule) => fits(rule, request) && isDue(rule));
    if (!fault) return answer();
    const { kind } = fault;
    this.met.set(kind, (this.met.get(kind) ?? 0) + 1);
    if (typeof kind === 'number') return Response.json({ message: `Fault ${kind} on request.` }, { status: kind });
    return BEHAVIOUR[kind](answer, fault, request);
  }
}

function isDue(rule: Fault & { seen: number }): boolean {
  const { after = 0, times = Infinity } = rule;
  const place = rule.seen++;
  return place >= after && place < after + times;
}

function fits({ match = '' }: Fault, request: Request): boolean {
  const [, method, path] = /^(?:(GET|POST|PUT|PATCH|DELETE)\b)?\s*(.*)$/.exec(match)!;
  const pattern = path.split('*').map((text) => text.replace(/[.+?^${}()|[\]\\]/g, '\\$&'));
  return (!method || method === request.method) && new RegExp(pattern.join('.*')).test(new URL(request.url).pathname);
}
