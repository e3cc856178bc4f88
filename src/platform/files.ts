import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';

/** A multiple of three bytes, so that the pieces' base64 texts need no padding between them. */
const PIECE = 3 * 1024 * 1024;

const TYPES: Record<string, string> = {
  gif: 'image/gif',
  heic: 'image/heic',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  pdf: 'application/pdf',
  png: 'image/png',
  webp: 'image/webp',
  zip: 'application/zip',
};

function typeOf(path: string): string {
  return TYPES[path.slice(path.lastIndexOf('.') + 1).toLowerCase()] ?? 'application/octet-stream';
}

/** File names arrive with records of the back end: none of them may lead out of the data directory. */
export function checkPath(path: string): string {
  if (!path || path.split(/[/\\]/).includes('..')) throw new Error(`Not a file of the app: "${path}"`);
  return path;
}

/** Temporary files: parts of downloads, and databases that are being received or sent. */
const PASSING = /\.(part|sqlite|zip)$/;

/** Whether a file is temporary: whoever writes it removes it, unless the app ends before. */
export const isPassing = (path: string): boolean => PASSING.test(path);

async function dataUrl(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });
}

/** The files of the app's data directory; every path is relative to it. A browser keeps them in its own database. */
@Injectable({ providedIn: 'root' })
export class Files {
  private readonly native = Capacitor.isNativePlatform();

  async exists(path: string): Promise<boolean> {
    const { Filesystem, at } = await this.open(path);
    return Filesystem.stat(at).then(
      () => true,
      () => false,
    );
  }

  writeText(path: string, text: string): Promise<void> {
    return this.write(path, new Blob([text], { type: 'text/plain' }));
  }

  async readText(path: string): Promise<string> {
    return (await this.read(path)).text();
  }

  async write(path: string, data: Blob | Uint8Array): Promise<void> {
    const { Filesystem, at } = await this.open(path);
    const blob = data instanceof Blob ? data : new Blob([data as Uint8Array<ArrayBuffer>], { type: typeOf(path) });
    if (!this.native) {
      await Filesystem.writeFile({ ...at, data: blob, recursive: true });
      return;
    }
    // Bytes reach the device as base64 text: in pieces, or a large file would fill the memory.
    const base64 = async (start: number) => (await dataUrl(blob.slice(start, start + PIECE))).split(',')[1] ?? '';
    await Filesystem.writeFile({ ...at, data: await base64(0), recursive: true });
    for (let start = PIECE; start < blob.size; start += PIECE) {
      await Filesystem.appendFile({ ...at, data: await base64(start) });
    }
  }

  async read(path: string): Promise<Blob> {
    if (this.native) return this.fetch(await this.url(path));
    const { Filesystem, at } = await this.open(path);
    return (await Filesystem.readFile(at)).data as Blob;
  }

  async readDataUrl(path: string): Promise<string> {
    const blob = await this.read(path);
    return dataUrl(new Blob([blob], { type: typeOf(path) }));
  }

  /** Copies a picture that the camera or the library gave, by its address, into the data directory. */
  async copyFrom(source: string, path: string): Promise<void> {
    await this.write(path, await this.fetch(this.sourceUrl(source)));
  }

  /** An address that an image may show for a picture that is not copied yet. */
  sourceUrl(source: string): string {
    return this.native ? Capacitor.convertFileSrc(source) : source;
  }

  async move(from: string, to: string): Promise<void> {
    const { Filesystem, at, directory } = await this.open(from);
    if (this.native) {
      await Filesystem.rename({ from: at.path, to: checkPath(to), directory, toDirectory: directory });
    } else if (from !== to) {
      await this.write(to, await this.read(from));
      await this.remove(from);
    }
  }

  /** A file that is not there counts as removed. */
  async remove(path: string): Promise<void> {
    if (!(await this.exists(path))) return;
    const { Filesystem, at } = await this.open(path);
    await Filesystem.deleteFile(at);
  }

  /** Removes the temporary files of jobs that ended with the app. No job may run meanwhile. */
  async removePassing(): Promise<void> {
    const { Directory, Filesystem } = await import('@capacitor/filesystem');
    const { files } = await Filesystem.readdir({ path: '', directory: Directory.Data });
    for (const { name, type } of files) if (type === 'file' && isPassing(name)) await this.remove(name);
  }

  /** An address that an image may show. In a browser it holds memory until the caller revokes it. */
  async url(path: string): Promise<string> {
    return this.native
      ? Capacitor.convertFileSrc(await this.nativeUri(path))
      : URL.createObjectURL(await this.read(path));
  }

  /** Where the device itself finds the file, for its other services. */
  async nativeUri(path: string): Promise<string> {
    const { Filesystem, at } = await this.open(path);
    return (await Filesystem.getUri(at)).uri;
  }

  private async open(path: string) {
    const { Directory, Filesystem } = await import('@capacitor/filesystem');
    return { Filesystem, directory: Directory.Data, at: { path: checkPath(path), directory: Directory.Data } };
  }

  private async fetch(address: string): Promise<Blob> {
    const answer = await fetch(address);
    if (!answer.ok) throw new Error(`No file at ${address}`);
    return answer.blob();
  }
}
