/*
 * Plays the native side of a phone for the app in the browser. Calls of the app come in through
 * the bridge, are answered by the plug-in methods set up in the constructor, and go back the same
 * way, while a thrown refusal becomes a failed call. Files live in one map that the file system,
 * downloads, the camera and the page's own requests share. The network state decides whether
 * requests sent through the plug-ins go out. A context has to be opened before anything that needs
 * a page, and opening another one keeps files and network state.
 */
import type { TakePhotoOptions } from '@capacitor/camera';
import type { HttpOptions } from '@capacitor/core';
import type { DownloadFileOptions } from '@capacitor/file-transfer';
import type { BrowserContext, Page, Route } from '@playwright/test';
import { Bridge, Refusal, type System } from './bridge';
import { type Place, Position } from './position';

/** A file, by its own path or by that in a directory of the app. */
interface FileAt {
  path: string;
  directory?: string;
}

const HOME = '/data/app';
/** Where the page finds the files of the phone. */
const FILES = '/_capacitor_file_';
/** What cameras write. */
const CAMERA = { width: 4000, height: 3000 };

const pathOf = ({ path, directory }: FileAt) => (directory ? `${HOME}/${path}` : path.replace(/^file:\/\//, ''));
const addressOf = (path: string) => `file://${path}`;

/**
 * A phone around the app, in place of the browser that other journeys have: the app takes its plug-ins for real ones, which
 * answer here as their sources for the system do. It outlives the browser, with its files and the state of its network.
 */
export class Phone {
  readonly position: Position;
  /** Another app is shown, since this one has stepped aside. */
  isAside = false;
  private readonly bridge: Bridge;
  private readonly files = new Map<string, Buffer<ArrayBuffer>>();
  private page!: Page;
  private isOnline = true;

  constructor(
    private readonly system: System,
    place: Place,
  ) {
    // The bridge is passed as a function because it does not exist yet, and it cannot come first,
    // since it takes the plug-in of this position.
    this.position = new Position(system, () => this.bridge, place);
    this.bridge = new Bridge(system, {
      App: { getInfo: () => ({ version: '4.2.0' }), minimizeApp: () => void (this.isAside = true) },
      Camera: { takePhoto: (options: TakePhotoOptions) => this.takePhoto(options) },
      CapacitorHttp: { request: (options: HttpOptions) => this.send(options) },
      Device: {
        getId: () => ({ identifier: 'phone' }),
        getInfo: () => ({ platform: system, model: 'Phone', osVersion: '18', isVirtual: false }),
      },
      FileTransfer: { downloadFile: (options: DownloadFileOptions) => this.download(options) },
      Filesystem: this.fileSystem(),
      Geolocation: this.position.plugIn,
      KeepAwake: { keepAwake: nothing, allowSleep: nothing },
      Network: { getStatus: () => this.network },
      SplashScreen: { hide: nothing },
      StatusBar: { setStyle: nothing, setOverlaysWebView: nothing, setBackgroundColor: nothing },
    });
  }

  /** Starts the app. */
  async open(context: BrowserContext): Promise<Page> {
    // The context must already have a page. The bridge and the route have to be in place before
    // the page loads, or the app would start without them.
    [this.page] = context.pages();
    await this.bridge.open(context);
    await context.route('**/*', (route) => this.serve(route));
    await this.page.goto('/');
    return this.page;
  }

  async setNetwork(state: 'online' | 'offline'): Promise<void> {
    // The state changes before the listeners are told, so that they receive the new one and a
    // request they send at once meets it.
    this.isOnline = state === 'online';
    await this.bridge.tell('Network', 'networkStatusChange', this.network);
  }

  /** Android's button. Where the app does not listen, it leads to the address before. */
  async pressBack(): Promise<void> {
    if (await this.bridge.tell('App', 'backButton', {})) await this.bridge.trigger('backbutton');
    else await this.page.evaluate(() => history.back());
  }

  private get network() {
    return { connected: this.isOnline, connectionType: this.isOnline ? 'wifi' : 'none' };
  }

  /** Pages come from the phone itself. It takes each address with a point at its end for that of a file. */
  private async serve(route: Route): Promise<void> {
    const path = decodeURIComponent(new URL(route.request().url()).pathname);
    // '/_capacitor_file_/cache/b.png' is looked up as '/cache/b.png'.
    if (path.startsWith(FILES)) {
      const body = this.files.get(path.slice(FILES.length));
      await route.fulfill(body ? { body } : { status: 404 });
    } else if (route.request().isNavigationRequest() && /\.[^/]*$/.test(path)) await route.fulfill({ status: 404 });
    else await route.fallback();
  }

  private async fetch(url: string | URL, options: RequestInit): Promise<Response> {
    if (!this.isOnline) throw new Refusal('Unable to resolve host', 'UnknownHostException');
    // Inside the method this name means the global function, not the method itself.
    return fetch(url, options);
  }

  private async send({ url, method, headers, params, data, dataType }: HttpOptions) {
    const address = new URL(url);
    for (const [name, value] of Object.entries(params ?? {})) address.searchParams.set(name, String(value));
    const isForm = dataType === 'formData';
    const sent = new Headers(headers);
    // It would name the border between the parts, which "fetch" chooses.
    if (isForm) sent.delete('Content-Type');
    // A string goes out as it is, anything else as JSON, and missing data leaves the request
    // without a body.
    const body = isForm ? formOf(data) : data && (typeof data === 'string' ? data : JSON.stringify(data));
    const answer = await this.fetch(address, { method, headers: sent, body });
    const text = await answer.text();
    // An empty answer stays an empty string even when it is declared as JSON, because parsing it
    // would throw.
    const isJson = text && answer.headers.get('content-type')?.includes('application/json');
    return {
      status: answer.status,
      url: answer.url,
      headers: Object.fromEntries(answer.headers),
      data: isJson ? JSON.parse(text) : text,
    };
  }

  private async download({ url, path, headers }: DownloadFileOptions): Promise<object> {
    const answer = await this.fetch(url, { headers });
    // Checked before storing, so that a failed download leaves no error page behind as a file.
    if (!answer.ok) throw new Refusal(`HTTP error: ${answer.status}`, 'OS-PLUG-FLTR-0010');
    this.files.set(pathOf({ path }), Buffer.from(await answer.arrayBuffer()));
    return { path };
  }

  private fileSystem() {
    const read = (file: FileAt) => {
      // An empty file passes this check, as a buffer without bytes is still an object.
      const content = this.files.get(pathOf(file));
      if (!content) throw new Refusal(`The file at '${file.path}' does not exist.`, 'OS-PLUG-FILE-0008');
      return content;
    };
    const write = (file: FileAt, ...parts: Buffer[]) => {
      this.files.set(pathOf(file), Buffer.concat(parts));
      return { uri: addressOf(pathOf(file)) };
    };
    type Written = FileAt & { data: string };
    return {
      checkPermissions: () => ({ publicStorage: 'granted' }),
      getUri: (file: FileAt) => ({ uri: addressOf(pathOf(file)) }),
      stat: (file: FileAt) => ({ type: 'file', size: read(file).length }),
      // Lists whatever lies below the app's directory, at any depth: '/data/app/photos/1.png' is
      // given as 'photos/1.png'. Pictures from the camera lie in '/cache' and are left out.
      readdir: () => ({
        files: [...this.files.keys()]
          .filter((path) => path.startsWith(HOME))
          .map((path) => ({ name: path.slice(HOME.length + 1), type: 'file' })),
      }),
      writeFile: ({ data, ...file }: Written) => write(file, Buffer.from(data, 'base64')),
      // Reading comes first, so appending to a file that does not exist is refused rather than
      // creating it.
      appendFile: ({ data, ...file }: Written) => write(file, read(file), Buffer.from(data, 'base64')),
      deleteFile: (file: FileAt) => void this.files.delete(pathOf(file)),
      rename: ({ from, to, directory }: { from: string; to: string; directory: string }) => {
        // An existing file at the new path is replaced. A missing source throws here, before
        // anything is written or deleted.
        write({ path: to, directory }, read({ path: from, directory }));
        this.files.delete(pathOf({ path: from, directory }));
      },
    };
  }

  /** Android's camera gives its pictures in full, whatever size is asked for. */
  private async takePhoto({ targetWidth = CAMERA.width }: TakePhotoOptions): Promise<object> {
    // With a target width of 800 the scale on iOS is 800 / 4000 = 0.2, which gives 800 by 600. On
    // Android it stays 1, hence 4000 by 3000.
    const scale = this.system === 'ios' ? targetWidth / CAMERA.width : 1;
    const picture = await this.page.evaluate(
      async ([width, height]) => {
        const canvas = new OffscreenCanvas(width, height);
        canvas.getContext('2d')!.fillRect(0, 0, width / 2, height / 2);
        const bytes = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
        // Joined byte by byte, since passing so many bytes as arguments of a single call could
        // exceed the engine's limit.
        return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
      },
      [CAMERA.width * scale, CAMERA.height * scale],
    );
    const path = `/cache/${crypto.randomUUID()}.png`;
    this.files.set(path, Buffer.from(picture, 'base64'));
    // Both addresses lead to the same entry of the map: the first through the file system, the
    // second through the route that serves the page.
    return { uri: addressOf(path), webPath: `${new URL(this.page.url()).origin}${FILES}${path}` };
  }
}

const nothing = () => undefined;

interface FormEntry {
  key: string;
  value: string;
  type: string;
  contentType: string;
  fileName: string;
}

function formOf(entries: FormEntry[]): FormData {
  const form = new FormData();
  for (const { key, value, type, contentType, fileName } of entries) {
    // Other entries carry their content as base64, which is decoded so that the server receives
    // the bytes themselves.
    if (type === 'string') form.append(key, value);
    else form.append(key, new Blob([Buffer.from(value, 'base64')], { type: contentType }), fileName);
  }
  return form;
}
