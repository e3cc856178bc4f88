import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { BrowserContext, Page } from '@playwright/test';

export type System = 'android' | 'ios';

/** What the app asks of a plug-in. */
export interface Call {
  callbackId: string;
  pluginId: string;
  methodName: string;
  options: object;
}

/** The methods of each plug-in, by its name. What they give is the answer, unless that is `LATER`. */
export type PlugIns = Record<string, Record<string, (options: never, call: Call) => unknown>>;

export const LATER = Symbol('The answer comes later, or more than one');

/** A call that the native side turns down. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code: string,
  ) {
    super(message);
  }
}

const SCRIPTS = {
  android: '@capacitor/android/capacitor/src/main/assets/native-bridge.js',
  ios: '@capacitor/ios/Capacitor/Capacitor/assets/native-bridge.js',
};

interface NativeWindow {
  toNative: (call: string) => Promise<void>;
  androidBridge: { postMessage: (call: string) => void };
  webkit: { messageHandlers: { bridge: { postMessage: (call: object) => void } } };
  WEBVIEW_SERVER_URL: string;
  Capacitor: {
    Plugins: Record<string, object>;
    PluginHeaders: object[];
    addListener: (plugIn: string, event: string, listener: () => void) => void;
    fromNative: (answer: object) => void;
    triggerEvent: (event: string, target: string) => void;
  };
}
declare const window: Window & NativeWindow;

/** Carries the app's calls to the plug-ins of a phone, by the script that real phones put into the page. */
export class Bridge {
  private page?: Page;
  private listeners: Call[] = [];

  constructor(
    private readonly system: System,
    private readonly plugIns: PlugIns,
  ) {}

  async open(context: BrowserContext): Promise<void> {
    [this.page] = context.pages();
    this.listeners = [];
    await context.exposeBinding('toNative', (_, call: string) => this.receive(JSON.parse(call)));
    const headers = Object.entries(this.plugIns).map(([name, methods]) => ({
      name,
      methods: [
        ...Object.keys(methods).map((method) => ({
          name: method,
          rtype: method.startsWith('watch') ? 'callback' : 'promise',
        })),
        { name: 'addListener' },
        { name: 'removeListener' },
      ],
    }));
    const script = readFileSync(createRequire(import.meta.url).resolve(SCRIPTS[this.system]), 'utf8');
    await context.addInitScript(preparePage, { system: this.system, script, headers });
  }

  /** With `error` the call has failed. */
  async answer({ callbackId, pluginId, methodName }: Call, data: unknown, error?: object): Promise<void> {
    const answer = { callbackId, pluginId, methodName, success: !error, data, error };
    // The page may have gone meanwhile.
    await this.page?.evaluate((given) => window.Capacitor.fromNative(given), answer).catch(() => undefined);
  }

  /** False where nobody listens. */
  async tell(plugIn: string, event: string, data: object): Promise<boolean> {
    const isMeant = ({ pluginId, options }: Call) =>
      pluginId === plugIn && (options as { eventName: string }).eventName === event;
    const listeners = this.listeners.filter(isMeant);
    await Promise.all(listeners.map((listener) => this.answer(listener, data)));
    return listeners.length > 0;
  }

  /** Tells the document, which knows some events by names of its own. */
  async trigger(event: string): Promise<void> {
    await this.page?.evaluate((name) => void window.Capacitor.triggerEvent(name, 'document'), event);
  }

  private async receive(call: Call): Promise<void> {
    const { pluginId, methodName, options } = call;
    // An iPhone copies all that the page writes there. An answer would be written there, too, and so on.
    if (pluginId === 'Console') return;
    if (methodName === 'addListener') {
      this.listeners.push(call);
    } else if (methodName === 'removeListener') {
      const { callbackId } = options as Call;
      this.listeners = this.listeners.filter((listener) => listener.callbackId !== callbackId);
    } else {
      try {
        const data = await this.plugIns[pluginId][methodName](options as never, call);
        if (data !== LATER) await this.answer(call, data);
      } catch (error) {
        const { message, code } = error as Refusal;
        await this.answer(call, undefined, { message, code });
      }
    }
  }
}

/** Runs in the page before the app does. */
function preparePage({ system, script, headers }: { system: System; script: string; headers: { name: string }[] }) {
  if (window !== window.top) return;
  if (system === 'android') window.androidBridge = { postMessage: (call) => void window.toNative(call) };
  else {
    const postMessage = (call: object) => void window.toNative(JSON.stringify(call));
    window.webkit = { messageHandlers: { bridge: { postMessage } } };
  }
  window.WEBVIEW_SERVER_URL = location.origin;
  Object.assign(window, { Capacitor: { Plugins: {} } });
  (0, eval)(script);
  const { Capacitor } = window;
  Capacitor.PluginHeaders = headers;
  for (const { name } of headers) {
    const addListener = (event: string, listener: () => void) => Capacitor.addListener(name, event, listener);
    Capacitor.Plugins[name] = { addListener };
  }
}
