import { inject, Injectable, InjectionToken } from '@angular/core';
import { AppInformation } from '../platform/app-information';
import { DeviceInformation, type DeviceDetails } from '../platform/device-information';
import { KeyValueStore } from '../platform/key-value-store';
import { NetworkState } from '../platform/network-state';
import { clock } from './clock';
import { environment } from './environment';
import { blankSecrets } from './secrets';
import { dayjs } from './time-zone';

export enum LogLevel {
  ERROR,
  WARN,
  INFO,
  DEBUG,
  TRACE,
}

const LEVEL_NAMES = ['error', 'warn', 'info', 'debug', 'trace'];
const LEVEL_STYLES = [
  'background: #8b0000; color: #ffffff',
  'background: #ff8c00; color: #ffffff',
  'background: #03c03c; color: #000000',
  'background: #999999; color: #000000',
  '',
];
const MESSAGE_STYLE = 'background: #000000; color: #cccccc';
const KEPT_ENTRIES = 200;
/** Entries that wait for a slow gateway. The oldest ones go first. */
const WAITING_ENTRIES = 1000;
const GATEWAY_MILLISECONDS = 10_000;

export class LogMessage {
  isCollapsed: boolean;

  constructor(
    readonly level: LogLevel,
    readonly message: string,
    readonly params: unknown,
    readonly date: Date,
  ) {
    this.isCollapsed = level !== LogLevel.ERROR;
  }

  get levelName(): string {
    return LEVEL_NAMES[this.level];
  }

  get info(): string {
    return `${dayjs(this.date).locale('en').format('h:mm:ss A')} - ${this.message}`;
  }

  get paramInfo(): unknown {
    return typeof this.params === 'object' ? JSON.stringify(this.params, null, 4) : this.params;
  }
}

export type LogSender = (url: string, request: RequestInit) => Promise<unknown>;

/** Carries an entry to the log gateway. Outside a page, as in a test of a service, there is no gateway to reach. */
export const LOG_SENDER = new InjectionToken<LogSender | null>('LOG_SENDER', {
  providedIn: 'root',
  factory: () => (typeof document === 'undefined' ? null : sendFromPage),
});

async function sendFromPage(url: string, request: RequestInit): Promise<void> {
  const answer = await fetch(url, { ...request, signal: AbortSignal.timeout(GATEWAY_MILLISECONDS) });
  if (!answer.ok) throw new Error(`The log gateway answered ${answer.status}.`);
}

/**
 * The one log: the last entries for the log screen, the console, and the log gateway while somebody is logged in.
 * Message and parameters come in either order. Each call gives the id that error notices show.
 */
@Injectable({ providedIn: 'root' })
export class LoggerService {
  private readonly store = inject(KeyValueStore);
  private readonly network = inject(NetworkState);
  private readonly app = inject(AppInformation);
  private readonly device = inject(DeviceInformation);
  private readonly send = inject(LOG_SENDER);
  private readonly entries: LogMessage[] = [];
  private readonly waiting: Parameters<LogSender>[] = [];
  private isSending = false;
  // Neither changes while the app runs, and each entry would ask the device again.
  private version = '';
  private details?: DeviceDetails;

  error(first: unknown, second?: unknown): Promise<string> {
    return this.write(LogLevel.ERROR, first, second);
  }

  warn(first: unknown, second?: unknown): Promise<string> {
    return this.write(LogLevel.WARN, first, second);
  }

  info(first: unknown, second?: unknown): Promise<string> {
    return this.write(LogLevel.INFO, first, second);
  }

  log(first: unknown, second?: unknown): Promise<string> {
    return this.write(LogLevel.INFO, first, second);
  }

  debug(first: unknown, second?: unknown): Promise<string> {
    return this.write(LogLevel.DEBUG, first, second);
  }

  /** The last entries, oldest first. */
  getLogger(): LogMessage[] {
    return this.entries;
  }

  private async write(level: LogLevel, first: unknown, second: unknown): Promise<string> {
    const [message, params] = readArguments(first, second);
    const id = crypto.getRandomValues(new Uint32Array(1))[0].toString(16).padStart(8, '0');
    const entry = new LogMessage(level, message, readable(params), new Date(clock.now()));
    this.entries.push(entry);
    if (this.entries.length > KEPT_ENTRIES) this.entries.splice(0, this.entries.length - KEPT_ENTRIES);
    print(entry);
    try {
      await this.sendToGateway(entry, id);
    } catch (error) {
      reportToConsole(error);
    }
    return id;
  }

  /** Settles when the request is under way or waits for the one before it, not when it is answered. */
  private async sendToGateway(entry: LogMessage, id: string): Promise<void> {
    if (!environment.apploggw.enabled || !this.send || !this.network.online) return;
    const token = await this.store.get<{ token_type: string; access_token: string }>('authentication.token');
    if (!token) {
      console.warn('No token found, cannot remote log');
      return;
    }
    this.version ||= await this.app.version(environment.appVersion).catch(() => '');
    if (!this.version) console.warn('No version found');
    const user = await this.store.get<{ username?: string; renamed_to?: string }>('authentication.user');
    const device = (this.details ??= await this.device.details());
    const record = {
      name: 'pellix-sfa-talu',
      level: entry.levelName,
      environment: device.isVirtual ? 'dev' : environment.environment,
      message: entry.message,
      params: {
        ...(typeof entry.params === 'object' ? entry.params : {}),
        username: user?.renamed_to ?? user?.username ?? 'UNKNOWN',
        app_version: this.version || 'UNKNOWN',
        device_platform: device.platform,
        device_model: device.model,
        device_uuid: device.identifier,
        device_version: device.osVersion,
        log_id: id,
      },
    };
    const headers = { 'Content-Type': 'application/json', Authorization: `${token.token_type} ${token.access_token}` };
    const request = { method: 'POST', headers, body: JSON.stringify(record) };
    this.waiting.push([`${environment.apploggw.baseUrl}/log`, request]);
    if (this.waiting.length > WAITING_ENTRIES) this.waiting.shift();
    if (!this.isSending) void this.sendWaiting(this.send);
  }

  /** One at a time: a browser has few connections to a host, and a silent gateway would take them from the back ends. */
  private async sendWaiting(send: LogSender): Promise<void> {
    this.isSending = true;
    for (let next = this.waiting.shift(); next; next = this.waiting.shift()) {
      await send(...next).catch(reportToConsole);
    }
    this.isSending = false;
  }
}

/** Never a log entry: an unreachable gateway would cause the next request itself. */
function reportToConsole(error: unknown): void {
  console.warn('The remote log failed.', error);
}

function readArguments(first: unknown, second: unknown): [message: string, params: unknown] {
  if (typeof second === 'string' && second) return [second, first];
  if (typeof second === 'object' && second) return [String(first), second];
  if (second) return [String(first), null];
  if (typeof first === 'string') return [first, null];
  if (typeof first === 'object') return ['Object logged', first];
  return ['Unknown thing logged', { thing: first }];
}

/** Logging must not fail the caller, whatever it is given. */
function readable(params: unknown): unknown {
  try {
    return blankSecrets(params);
  } catch (error) {
    return { unreadable: String(error) };
  }
}

/** One plain console call with the object itself: a text or a stack trace of every entry would cost more. */
function print({ date, levelName, level, message, params }: LogMessage): void {
  const time = dayjs(date).locale('en').format('YYYY-MM-DD HH:mm:ss');
  const line = ['[%s] %c%s%c %s', time, LEVEL_STYLES[level], levelName.toUpperCase(), MESSAGE_STYLE, message];
  if (params === null) console.log(...line);
  else console.log(...line, params);
}
