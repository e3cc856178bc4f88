import { Injectable, inject } from '@angular/core';
import { Capacitor, CapacitorHttp, type HttpOptions } from '@capacitor/core';
import { Files } from './files';
import { NetworkState } from './network-state';

export interface HttpAnswer {
  status: number;
  data: string;
  /** The names are lower case. */
  headers: Record<string, string>;
  url: string;
}

export interface HttpRequest {
  method: string;
  url: string;
  body?: unknown;
  params?: Record<string, string>;
  headers?: Record<string, string>;
  seconds?: number;
}

export interface UploadRequest {
  url: string;
  path: string;
  name: string;
  type: string;
  fields?: Record<string, string>;
  headers?: Record<string, string>;
}

export interface DownloadRequest {
  url: string;
  path: string;
  headers?: Record<string, string>;
  progress?: (bytes: number, total: number) => void;
}

/** A refused request, or one that got no answer: then `status` is -1 and `error` says why. */
export class HttpFailure extends Error {
  override readonly name = 'HttpFailure';

  constructor(
    readonly status: number,
    readonly error: string,
    readonly url: string,
    readonly headers: Record<string, string> = {},
  ) {
    super(status < 0 ? error : `HTTP ${status}`);
  }
}

/** How long an answer may take, and how long a transfer may stand still. */
const SECONDS = 120;
/** A photo may take its time on a slow line, but an upload that never ends would block all that wait behind it. */
const UPLOAD_SECONDS = 600;

/** Requests to the back ends: bodies as text, and every status but success is a failure. */
@Injectable({ providedIn: 'root' })
export class NativeHttp {
  private readonly files = inject(Files);
  private readonly network = inject(NetworkState);
  private readonly native = Capacitor.isNativePlatform();
  private open: Promise<void> = Promise.resolve();

  /** For a page that is about to go: further requests neither leave nor fail. */
  close(): void {
    this.open = new Promise(() => undefined);
  }

  async send({ method, url, body, params, headers = {}, seconds = SECONDS }: HttpRequest): Promise<HttpAnswer> {
    await this.open;
    const typed = Object.keys(headers).some((name) => name.toLowerCase() === 'content-type');
    const sent = body === undefined || typed ? headers : { 'Content-Type': 'application/json', ...headers };
    if (this.native) return this.sendNative({ method, url, params, headers: sent, data: body }, seconds);
    const query = new URLSearchParams(params).toString();
    return this.fetchText(url + (query && (url.includes('?') ? '&' : '?') + query), {
      method,
      headers: sent,
      body: body === undefined || typeof body === 'string' ? body : JSON.stringify(body),
      signal: AbortSignal.timeout(seconds * 1000),
    });
  }

  /** Sends a file of the data directory as a form with further fields. */
  async upload({ url, path, name, type, fields = {}, headers = {} }: UploadRequest): Promise<HttpAnswer> {
    await this.open;
    if (this.native) {
      const file = (await this.files.readDataUrl(path)).split(',')[1];
      return this.sendNative(
        {
          method: 'POST',
          url,
          dataType: 'formData',
          headers: { ...headers, 'Content-Type': `multipart/form-data; boundary=${crypto.randomUUID()}` },
          data: [
            ...Object.entries(fields).map(([key, value]) => ({ key, value, type: 'string' })),
            { key: 'file', value: file, type: 'base64File', contentType: type, fileName: name },
          ],
        },
        UPLOAD_SECONDS,
      );
    }
    const form = new FormData();
    for (const [key, value] of Object.entries(fields)) form.append(key, value);
    form.append('file', new Blob([await this.files.read(path)], { type }), name);
    return this.fetchText(url, {
      method: 'POST',
      body: form,
      headers,
      signal: AbortSignal.timeout(UPLOAD_SECONDS * 1000),
    });
  }

  /** Writes the answer into a file of the data directory, which is only replaced once everything has arrived. */
  async download({ url, path, headers = {}, progress }: DownloadRequest): Promise<void> {
    await this.open;
    if (this.native) return this.downloadNative({ url, path, headers, progress });
    const stalled = new AbortController();
    const timers: ReturnType<typeof setTimeout>[] = [];
    const wait = () => {
      clearTimeout(timers.pop());
      timers.push(setTimeout(() => stalled.abort(new Error('The transfer stands still')), SECONDS * 1000));
    };
    wait();
    try {
      const answer = await this.fetch(url, { headers, signal: stalled.signal });
      const chunks: Uint8Array<ArrayBuffer>[] = [];
      const total = Number(answer.headers.get('content-length'));
      let bytes = 0;
      const reader = answer.body?.getReader();
      for (let part = await reader?.read(); part && !part.done; part = await reader?.read()) {
        chunks.push(part.value);
        progress?.((bytes += part.value.length), total);
        wait();
      }
      await this.files.write(path, new Blob(chunks, { type: answer.headers.get('content-type') ?? '' }));
    } catch (error) {
      throw error instanceof HttpFailure ? error : new HttpFailure(-1, describe(error), url);
    } finally {
      clearTimeout(timers.pop());
    }
  }

  private async fetchText(url: string, init: RequestInit): Promise<HttpAnswer> {
    const answer = await this.fetch(url, init);
    const data = await answer.text().catch((error) => {
      throw new HttpFailure(-1, describe(error), url);
    });
    return { status: answer.status, data, headers: Object.fromEntries(answer.headers), url: answer.url };
  }

  private async fetch(url: string, init: RequestInit): Promise<Response> {
    if (this.network.switchedOff) throw new HttpFailure(-1, 'The network is switched off', url);
    const fail = (error: unknown) => {
      throw new HttpFailure(-1, describe(error), url);
    };
    // A stored answer would hide what the back end knows by now.
    const answer = await fetch(url, { cache: 'no-store', ...init }).catch(fail);
    if (answer.ok) return answer;
    const text = await answer.text().catch(fail);
    throw new HttpFailure(answer.status, text, answer.url, Object.fromEntries(answer.headers));
  }

  private async sendNative(options: HttpOptions, seconds: number): Promise<HttpAnswer> {
    const limit = { connectTimeout: seconds * 1000, readTimeout: seconds * 1000 };
    const answer = await CapacitorHttp.request({ ...options, ...limit }).catch((error) => {
      throw new HttpFailure(-1, describe(error), options.url);
    });
    // The device hands JSON over already parsed.
    const data = typeof answer.data === 'string' ? answer.data : (JSON.stringify(answer.data) ?? '');
    const headers = lowerCase(answer.headers);
    const url = answer.url || options.url;
    if (answer.status < 200 || answer.status > 299) throw new HttpFailure(answer.status, data, url, headers);
    return { status: answer.status, data, headers, url };
  }

  private async downloadNative({ url, path, headers, progress }: DownloadRequest): Promise<void> {
    const { FileTransfer } = await import('@capacitor/file-transfer');
    const part = `${path}.part`;
    const listener =
      progress &&
      (await FileTransfer.addListener('progress', (event) => {
        if (event.url === url) progress(event.bytes, event.contentLength);
      }));
    try {
      const limit = { connectTimeout: SECONDS * 1000, readTimeout: SECONDS * 1000 };
      const target = await this.files.nativeUri(part);
      await FileTransfer.downloadFile({ url, path: target, headers, progress: !!progress, ...limit });
      await this.files.move(part, path);
    } catch (error) {
      await this.files.remove(part).catch(() => undefined);
      const { httpStatus, body, headers } = (error as { data?: TransferFailure }).data ?? (error as TransferFailure);
      throw new HttpFailure(httpStatus || -1, body || describe(error), url, lowerCase(headers));
    } finally {
      await listener?.remove();
    }
  }
}

interface TransferFailure {
  httpStatus?: number;
  body?: string;
  headers?: Record<string, string>;
}

function lowerCase(headers: Record<string, string> = {}): Record<string, string> {
  return Object.fromEntries(Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value]));
}

function describe(error: unknown): string {
  const { message, cause } = error as { message?: string; cause?: { message?: string } };
  return [message ?? String(error), cause?.message].filter(Boolean).join(': ');
}
