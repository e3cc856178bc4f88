import { inject, type Provider } from '@angular/core';
import type { Backend } from '../dev-server/backend';
import { Files } from '../src/platform/files';
import {
  HttpFailure,
  NativeHttp,
  type DownloadRequest,
  type HttpAnswer,
  type HttpRequest,
  type UploadRequest,
} from '../src/platform/native-http';
import { NetworkState } from '../src/platform/network-state';

/** Requests reach the local back end in the same process. Its faults and a missing network fail as on a device. */
class BackendHttp implements Pick<NativeHttp, keyof NativeHttp> {
  private readonly files = inject(Files);
  private readonly network = inject(NetworkState);

  constructor(private readonly backend: Backend) {}

  close(): void {
    // A test ends without a page that reloads.
  }

  async send({ method, url, body, params, headers }: HttpRequest): Promise<HttpAnswer> {
    const address = new URL(url);
    for (const [name, value] of Object.entries(params ?? {})) address.searchParams.append(name, value);
    const text = body === undefined || typeof body === 'string' ? body : JSON.stringify(body);
    return this.text(address.href, { method, headers, body: text });
  }

  async upload({ url, path, name, type, fields = {}, headers }: UploadRequest): Promise<HttpAnswer> {
    const form = new FormData();
    for (const [field, value] of Object.entries(fields)) form.append(field, value);
    form.append('file', new Blob([await this.files.read(path)], { type }), name);
    return this.text(url, { method: 'POST', headers, body: form });
  }

  async download({ url, path, headers, progress }: DownloadRequest): Promise<void> {
    const file = await (await this.fetch(url, { headers })).blob();
    progress?.(file.size, file.size);
    await this.files.write(path, file);
  }

  private async text(url: string, init: RequestInit): Promise<HttpAnswer> {
    const answer = await this.fetch(url, init);
    return { status: answer.status, data: await answer.text(), headers: Object.fromEntries(answer.headers), url };
  }

  private async fetch(url: string, init: RequestInit): Promise<Response> {
    if (this.network.switchedOff) throw new HttpFailure(-1, 'The network is switched off', url);
    const answer = await this.backend.fetch(new Request(url, init)).catch((error: Error) => {
      throw new HttpFailure(-1, error.message, url);
    });
    if (answer.ok) return answer;
    throw new HttpFailure(answer.status, await answer.text(), url, Object.fromEntries(answer.headers));
  }
}

/** Puts the back end behind the app's HTTP service. `Files` and `NetworkState` come from the test's other providers. */
export const backendProviders = (backend: Backend): Provider[] => [
  { provide: NativeHttp, useFactory: () => new BackendHttp(backend) },
];
