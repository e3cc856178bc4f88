/// <reference lib="webworker" />
import { zipSync } from 'fflate';

addEventListener('message', ({ data: { name, content } }: MessageEvent<{ name: string; content: Uint8Array }>) =>
  postMessage(zipSync({ [name]: content })),
);
