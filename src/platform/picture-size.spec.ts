import { afterEach, expect, it, vi } from 'vitest';
import { fitted, type PictureType } from './picture-size';

const JPEG = [0xff, 0xd8, 0xff];
const PNG = [0x89, 0x50, 0x4e];
const HEIC = [0, 0, 0, 0x18];

afterEach(() => vi.unstubAllGlobals());

it.each<[string, number[], number, number, PictureType | undefined, string, string | null]>([
  ['shrinks a photo', JPEG, 4000, 3000, undefined, 'image/jpeg', '800x600'],
  ['shrinks a photo that stands', JPEG, 3000, 4000, 'image/png', 'image/png', '600x800'],
  ['keeps what is clear in a logo', PNG, 1600, 400, undefined, 'image/png', '800x200'],
  ['makes what few can see a JPEG', HEIC, 640, 480, undefined, 'image/jpeg', '640x480'],
  ['does not compress twice', JPEG, 640, 480, undefined, 'image/jpeg', null],
  ['leaves what a phone has made ready', PNG, 800, 600, 'image/png', 'image/png', null],
])('%s', async (_, bytes, width, height, wanted, type, drawn) => {
  const bitmap = { width, height, close: vi.fn() };
  vi.stubGlobal('createImageBitmap', async () => bitmap);
  vi.stubGlobal(
    'OffscreenCanvas',
    class {
      constructor(
        readonly width: number,
        readonly height: number,
      ) {}
      getContext = () => ({ drawImage: () => undefined });
      convertToBlob = async (options: { type: string }) => new Blob([`${this.width}x${this.height}`], options);
    },
  );
  // Its name says that it is a PNG, as that of each photo which Android's cameras write.
  const photo = new Blob([new Uint8Array(bytes)], { type: 'image/png' });
  const result = await fitted(photo, { quality: 70, width: 800, height: 800 }, wanted);
  expect(result.type).toBe(type);
  if (drawn) expect(await result.text()).toBe(drawn);
  else expect([...new Uint8Array(await result.arrayBuffer())]).toEqual(bytes);
  expect(bitmap.close).toHaveBeenCalled();
});
