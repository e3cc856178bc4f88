import type { Backend } from './backend';
import type { ReadyUser } from './ready-users';
import { tokenFor } from './tokens';

export interface CallAnswer {
  status: number;
  headers: Headers;
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- whatever the back end sends
  body: any;
}

export type Call = (request: string, body?: unknown) => Promise<CallAnswer>;

/** Calls the mobile API as one user: `call('PATCH accounts/1', {…})`; a path that begins with "/" is below /backends. */
export function callerOf(backend: Backend, username: ReadyUser): Call {
  return async (request, body) => {
    const [method, path] = request.split(' ');
    const url = `http://localhost/backends${path.startsWith('/') ? path : `/api/api/${path}`}`;
    const isForm = body instanceof FormData;
    const answer = await backend.fetch(
      new Request(url, {
        method,
        headers: { Authorization: `Bearer ${tokenFor(username)}` },
        body: isForm ? body : body === undefined ? undefined : JSON.stringify(body),
      }),
    );
    const text = await answer.text();
    const isJson = answer.headers.get('Content-Type')?.includes('json');
    return { status: answer.status, headers: answer.headers, body: isJson ? JSON.parse(text) : text };
  };
}

/** The address of a list read with its parameters as the app sends them. */
export function listOf(path: string, parameters: Record<string, unknown>): string {
  const plain = ['include', 'fields', 'appends'];
  const texts = Object.entries(parameters).map(([name, value]) => [
    name,
    plain.includes(name) ? String(value) : JSON.stringify(value),
  ]);
  return `GET ${path}?${new URLSearchParams(texts)}`;
}
