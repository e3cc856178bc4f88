import { afterEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { Camera } from './camera';

const library = vi.hoisted(() => ({ chooseFromGallery: vi.fn() }));
vi.mock('@capacitor/camera', async (original) => ({ ...(await original<object>()), Camera: library }));

afterEach(() => vi.unstubAllGlobals());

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
