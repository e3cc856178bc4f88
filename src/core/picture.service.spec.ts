/*
 * Drives the picture service with mocks for camera, action sheet, log and notices, and with files
 * held in memory. `tap` settles beforehand which button the sheet will report, and thereby which
 * source is used. The tests follow a picture from that choice through its preparation to the
 * stored copy or edited file. The mocks belong to the module and lose their behaviour before each
 * test, so a test sets up whatever it needs from them; the service is new each time.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { platformProviders, type MemoryFiles } from '../../testing/platform';
import { Camera } from '../platform/camera';
import { Files } from '../platform/files';
import { KeyValueStore } from '../platform/key-value-store';
import { LoggerService } from './logger.service';
import { PictureService, splitPictureAddress } from './picture.service';
import { TranslationService } from './translation.service';
import { UtilityService } from './utility.service';

interface Sheet {
  header: string;
  buttons: { text: string; role: string }[];
}

/**
 * `vi.mock` is moved above the imports, so its factory can only use a value that is hoisted as
 * well.
 */
const sheets = vi.hoisted(() => ({ create: vi.fn() }));
// The kit's controls need a page.
vi.mock('@ionic/angular', () => ({
  ActionSheetController: class {
    /**
     * Angular finds the provider of an undecorated class in this static field. `this` is the class
     * itself, and the factory gives the shared `sheets` object, not an instance.
     */
    static readonly ɵprov = { token: this, providedIn: 'root', factory: () => sheets };
  },
}));

const camera = { takePicture: vi.fn(), pickPictures: vi.fn() };
const logger = { debug: vi.fn(), error: vi.fn() };
const loading = { dismiss: vi.fn() };
const utility = { presentI18nToast: vi.fn(), endNotices: vi.fn(), presentI18nLoadingP: vi.fn() };
let service: PictureService;
let files: MemoryFiles;
let store: KeyValueStore;

beforeEach(() => {
  vi.resetAllMocks();
  // Has to follow the reset, which would remove the sheet's behaviour again. Tests that do not
  // choose otherwise use the camera.
  tap('pictures.takeAPicture');
  const injector = createInjector([
    ...platformProviders(),
    { provide: Camera, useValue: camera },
    { provide: LoggerService, useValue: logger },
    { provide: UtilityService, useValue: utility },
    { provide: TranslationService, useValue: { translate: async (key: string) => key } },
  ]);
  service = injector.get(PictureService);
  files = injector.get(Files) as unknown as MemoryFiles;
  store = injector.get(KeyValueStore);
});

/** The user taps the button with this text as soon as the choice is shown. */
function tap(button: string): void {
  sheets.create.mockImplementation(async ({ buttons }: Sheet) => ({
    present: vi.fn(),
    // The service learns only the role of the button. If the sheet does not offer the button, the
    // role is undefined, as if nothing had been chosen.
    onWillDismiss: async () => ({ role: buttons.find(({ text }) => text === button)?.role }),
  }));
}

describe('choice of the source', () => {
  const [take, select, cancel] = ['pictures.takeAPicture', 'pictures.selectFromLibrary', 'common.cancel'];

  // The columns are country, permitted sources and expected buttons. Country 44 gets no library
  // even when `library` is true, while the camera button follows `sources`.
  it.each([
    [7, undefined, [take, select, cancel]],
    [44, undefined, [take, cancel]],
    [44, { camera: false, library: true }, [cancel]],
    [7, { camera: false, library: true }, [select, cancel]],
  ])('offers a user of country %i with %j: %j', async (country_id, sources, expected) => {
    await store.set('authentication.user', { country_id });
    await service.addPictures(1, sources);
    const sheet: Sheet = sheets.create.mock.lastCall![0];
    expect(sheet.buttons.map(({ text }) => text)).toEqual(expected);
  });

  it('gives the pictures that were picked, no more than asked for, and none when nothing was chosen', async () => {
    // The picker gives functions, not addresses; a picture is made ready only when its function is
    // called.
    camera.pickPictures.mockResolvedValue([async () => 'file:///a.jpg']);
    tap(select);
    expect(await service.addPictures(1)).toEqual(['file:///a.jpg']);
    expect(camera.pickPictures).toHaveBeenCalledWith({ max: 1, quality: 70, width: 800, height: 800 });
    tap(cancel);
    expect(await service.addPictures()).toEqual([]);
    expect(camera.takePicture).not.toHaveBeenCalled();
  });
});

it('tells of a cancelled camera and gives nothing', async () => {
  camera.takePicture.mockRejectedValue(new Error('User cancelled'));
  expect(await service.takePicture()).toEqual([]);
  expect(utility.presentI18nToast).toHaveBeenCalledWith({ key: 'pictures.message.takeError', color: 'danger' });
});

it('makes one picture after another ready, and leaves out only those that cannot be read', async () => {
  utility.presentI18nLoadingP.mockResolvedValue(loading);
  let running = 0;
  const picture = (address?: string) => async () => {
    // If a second picture started before the first had ended, the count would be 2 here.
    expect(++running).toBe(1);
    // Gives up the turn, so that pictures started together would really overlap.
    await new Promise((done) => setTimeout(done));
    // Counts down before the failure is thrown, or the picture after a broken one would find the
    // count too high.
    running--;
    if (!address) throw new Error('Broken');
    return address;
  };
  camera.pickPictures.mockResolvedValue([picture('blob:1'), picture(), picture('blob:3')]);
  expect(await service.selectPictures()).toEqual(['blob:1', 'blob:3']);
  // The outer list holds the calls, the inner one the arguments: one broken picture, one message.
  expect(utility.presentI18nToast.mock.calls).toEqual([[{ key: 'pictures.message.selectError', color: 'danger' }]]);
  expect(loading.dismiss).toHaveBeenCalledOnce();

  // The user could leave while a single one is made ready, too.
  camera.takePicture.mockResolvedValue(async () => {
    // Runs while the picture is being made ready, so it proves that the indicator is already open
    // by then. It is the second one in this test.
    expect(utility.presentI18nLoadingP).toHaveBeenCalledTimes(2);
    return 'blob:4';
  });
  expect(await service.takePicture()).toEqual(['blob:4']);
  expect(loading.dismiss).toHaveBeenCalledTimes(2);
  expect(utility.endNotices.mock.lastCall![0]).toContain('pictures.message.selectError');
});

describe('copies', () => {
  // The columns are address, source of the copy and extension. The last dot counts, so
  // `photo.of.shop.png` gives `png`; a name without a dot serves as a whole, and a blob address
  // takes its extension from the part after `#`. Upper case is kept.
  it.each([
    ['file:///cache/IMG 1.JPG', 'file:///cache/IMG 1.JPG', 'JPG'],
    ['/cache/photo.of.shop.png', 'file:///cache/photo.of.shop.png', 'png'],
    ['file:///cache/photo', 'file:///cache/photo', 'photo'],
    ['blob:http://localhost/1-2#picture.jpg', 'blob:http://localhost/1-2#picture.jpg', 'jpg'],
  ])('names the copy of %s after its record', async (address, source, extension) => {
    const copy = vi.spyOn(files, 'copyFrom').mockResolvedValue();
    const parts = splitPictureAddress(address);
    const first = await service.savePictureInLibrary({ ...parts, relatedModelUuid: 'u-1' });
    expect(first?.name).toMatch(new RegExp(`^u-1_[0-9a-z]+\\.${extension}$`));
    expect(copy).toHaveBeenCalledWith(source, first?.name);

    const picturePath = `file://${parts.picturePath.replace(/^file:\/\//, '')}`;
    const second = await service.savePictureInLibrary({ ...parts, picturePath, relatedModelUuid: 'u-1' });
    expect(copy).toHaveBeenLastCalledWith(source, second?.name);
    // Two copies for the same record need different names, or the second would take the place of
    // the first.
    expect(second?.name).not.toBe(first?.name);
  });

  it('gives nothing and tells the user when the copy fails', async () => {
    vi.spyOn(files, 'copyFrom').mockRejectedValue(new Error('Disk full'));
    const parts = splitPictureAddress('file:///a.jpg');
    // A failed copy gives null and does not reject, so a caller has to check the result.
    expect(await service.savePictureInLibrary({ ...parts, relatedModelUuid: 'u-1' })).toBeNull();
    expect(utility.presentI18nToast).toHaveBeenCalledWith({ key: 'pictures.message.copyError', color: 'danger' });
    expect(logger.error.mock.lastCall![1].error).toContain('Disk full');
  });
});

it('writes an edited picture, and rejects one that is no JPEG without writing', async () => {
  // Values above 127 would not survive a detour through UTF-8 text, so equal bytes show that the
  // decoding is binary.
  const bytes = Buffer.from([0xff, 0xd8, 0x00, 0x80]);
  await service.saveBase64JPGInLibrary(`data:image/jpeg;base64,${bytes.toString('base64')}`, 'edited.jpg');
  expect(Buffer.from(await (await files.read('edited.jpg')).arrayBuffer())).toEqual(bytes);
  // Unlike a failed copy, a refused image rejects. That the file does not exist afterwards shows
  // that the format is checked before anything is written.
  await expect(service.saveBase64JPGInLibrary('data:image/png;base64,AAAA', 'other.jpg')).rejects.toThrow();
  expect(await files.exists('other.jpg')).toBe(false);
  expect(logger.error).toHaveBeenCalledWith('Could not save the image as JPG.', expect.anything());
});
