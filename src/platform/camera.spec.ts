import { Capacitor } from '@capacitor/core';
import { afterEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { Camera } from './camera';

const library = vi.hoisted(() => ({ chooseFromGallery: vi.fn() }));
const files = vi.hoisted(() => ({ getUri: vi.fn(), deleteFile: vi.fn() }));
vi.mock('@capacitor/filesystem', async (original) => ({ ...(await original<object>()), Filesystem: files }));
vi.mock('./picture-size', () => ({
  fitted: async (picture: Blob) => {
    if ((await picture.text()).endsWith('.heic')) throw new Error('Cannot be decoded');
    return picture;
  },
}));
vi.mock('@capacitor/camera', async (original) => ({ ...(await original<object>()), Camera: library }));

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it.each([
  ['none when a phone’s library was closed', { code: 'OS-PLUG-CAMR-0020', message: 'Choosing was cancelled.' }, []],
  ['none when a browser’s window was closed', { message: 'User cancelled photos app' }, []],
  ['the error of any other end', { code: 'OS-PLUG-CAMR-0018', message: 'No access' }, 'No access'],
])('gives %s', async (_, end, expected) => {
  vi.stubGlobal('navigator', { userActivation: { isActive: true } });
  library.chooseFromGallery.mockRejectedValue(end);
  const picked = createInjector().get(Camera).pickPictures({ max: 5, quality: 70, width: 800, height: 800 });
  expect(await picked.catch(({ message }) => message)).toEqual(expected);
});

it('takes the small picture for one that a phone cannot read or has lost, and removes only copies of its own', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  vi.stubGlobal('fetch', async (address: string) => new Response(address));
  const results = [
    { uri: '/storage/DCIM/1.jpg', thumbnail: 'one' },
    { uri: '/storage/DCIM/2.heic', thumbnail: 'two' },
    // Both were copied from the cloud, one over the other.
    { uri: '/data/app/cache/file.jpg', thumbnail: 'three' },
    { uri: '/data/app/cache/file.jpg', thumbnail: 'four' },
    { uri: '/data/app/cache/5.jpg', thumbnail: 'five' },
  ];
  library.chooseFromGallery.mockResolvedValue({ results });
  files.getUri.mockResolvedValue({ uri: 'file:///data/app/cache/' });
  const made: Blob[] = [];
  vi.spyOn(URL, 'createObjectURL').mockImplementation((blob) => `blob:${made.push(blob as Blob)}`);

  const pictures = await createInjector().get(Camera).pickPictures({ max: 9, quality: 70, width: 800, height: 800 });
  for (const picture of pictures) expect(await picture()).toMatch(/^blob:\d#picture\.jpg$/);
  const small = (name: string) => `data:image/jpeg;base64,${name}`;
  const expected = [results[0].uri, small('two'), small('three'), small('four'), results[4].uri];
  expect(await Promise.all(made.map((picture) => picture.text()))).toEqual(expected);
  expect(files.deleteFile.mock.calls).toEqual([[{ path: '5.jpg', directory: 'TEMPORARY' }]]);
});
