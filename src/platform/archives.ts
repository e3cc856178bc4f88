import { Injectable } from '@angular/core';

/** Packs files into ZIP archives, beside the page: a large file would hold it up for seconds. */
@Injectable({ providedIn: 'root' })
export class Archives {
  /** An archive with one file. */
  async zip(name: string, content: Uint8Array): Promise<Uint8Array> {
    const worker = new Worker(new URL('./archives.worker', import.meta.url), { type: 'module' });
    try {
      return await new Promise((resolve, reject) => {
        worker.onmessage = ({ data }: MessageEvent<Uint8Array>) => resolve(data);
        worker.onerror = ({ message }) => reject(new Error(message || 'The archive could not be made'));
        worker.postMessage({ name, content });
      });
    } finally {
      worker.terminate();
    }
  }
}
