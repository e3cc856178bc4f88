/*
 * Sends requests through the native client and writes a log entry just before each one. The public
 * methods give their content to `logRequest`, which blanks secrets for the log, and then pass the
 * content itself on to `send`. All of them read the one shared time limit at the moment of
 * sending, so a change does not touch requests under way.
 */
import { inject, Injectable } from '@angular/core';
import { NativeHttp, type HttpAnswer } from '../platform/native-http';
import { LoggerService } from './logger.service';
import { blankSecrets } from './secrets';

const DEFAULT_SECONDS = 120;
/** The native client's words for an answer without a body: the back end did delete. */
const EMPTY_DELETE_ANSWER = 'There was an error with the request: null';

type Headers = Record<string, string>;
type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/** The road to the back ends. A refused or failed request rejects with the native client's failure record. */
@Injectable({ providedIn: 'root' })
export class HttpNativeService {
  private readonly http = inject(NativeHttp);
  private readonly logger = inject(LoggerService);
  private seconds = DEFAULT_SECONDS;

  /** How long each later request of any caller may take; without a value, as long as usual. */
  setRequestTimeout(seconds = DEFAULT_SECONDS): void {
    this.seconds = seconds;
  }

  get(url: string, parameters: Record<string, string> = {}, headers: Headers = {}): Promise<HttpAnswer> {
    this.logRequest('GET', url, headers, { parameters });
    return this.http.send({ method: 'GET', url, params: parameters, headers, seconds: this.seconds });
  }

  post(url: string, body: unknown, headers: Headers = {}): Promise<HttpAnswer> {
    this.logRequest('POST', url, headers, { parameters: body });
    return this.http.send({ method: 'POST', url, body, headers, seconds: this.seconds });
  }

  put(url: string, body: unknown, headers: Headers = {}): Promise<HttpAnswer> {
    this.logRequest('PUT', url, headers, { body });
    return this.http.send({ method: 'PUT', url, body, headers, seconds: this.seconds });
  }

  patch(url: string, body: unknown, headers: Headers = {}): Promise<HttpAnswer> {
    this.logRequest('PATCH', url, headers, { body });
    return this.http.send({ method: 'PATCH', url, body, headers, seconds: this.seconds });
  }

  async delete(
    url: string,
    parameters: Record<string, string> = {},
    headers: Headers = {},
  ): Promise<HttpAnswer | undefined> {
    this.logRequest('DELETE', url, headers, { body: parameters });
    try {
      // Without `await` here a rejection would go straight to the caller and skip the `catch`.
      return await this.http.send({ method: 'DELETE', url, params: parameters, headers, seconds: this.seconds });
    } catch (failure) {
      // Anything can be thrown, so null or undefined must get through this test and on to the
      // `throw`.
      if ((failure as { error?: unknown } | null)?.error === EMPTY_DELETE_ANSWER) return undefined;
      throw failure;
    }
  }

  private logRequest(method: Method, url: string, headers: Headers, content: Record<string, unknown>): void {
    // Expects exactly one member, whose name becomes the name in the entry: `{ body }` is logged
    // as `body`. An empty object would throw here, before the request is sent.
    const [[name, value]] = Object.entries(content);
    // Not awaited, so that a request does not wait for the log. The blank `Authorization` comes
    // after the spread, so it wins over the caller's value.
    void this.logger.info('HTTP Native request.', {
      section: 'Http-Native',
      url,
      method,
      headers: JSON.stringify(blankSecrets({ ...headers, Authorization: '' })),
      [name]: JSON.stringify(blankSecrets(value)),
    });
  }
}
