import { inject, Injectable, Injector } from '@angular/core';
import { Camera, type GivenPicture } from '../platform/camera';
import { Files } from '../platform/files';
import { KeyValueStore } from '../platform/key-value-store';
import { LoggerService } from './logger.service';
import type { LoadingIndicator } from './notices.service';
import { blankSecrets } from './secrets';
import { TranslationService } from './translation.service';
import { UtilityService } from './utility.service';

export interface PictureSources {
  camera: boolean;
  library: boolean;
}

export interface PictureCopy {
  picturePath: string;
  pictureFileName: string;
  relatedModelUuid: string;
}

/** What a user is told when a photo was not added. It no longer matters once he tries again. */
const FAILURES = ['takeError', 'selectError', 'copyError'].map((name) => `pictures.message.${name}`);
const MAX_PICTURES = 100;
/** Users of this country may only take new pictures. */
const CAMERA_ONLY_COUNTRY = 44;

/** The directory and the name in a picture's address, as `savePictureInLibrary` takes them. */
export function splitPictureAddress(address: string): Pick<PictureCopy, 'picturePath' | 'pictureFileName'> {
  const directory = address.slice(0, Math.max(0, address.lastIndexOf('/')));
  return {
    picturePath: /^[a-z]+:/i.test(directory) ? directory : `file://${directory}`,
    pictureFileName: address.slice(Math.max(address.lastIndexOf('/'), address.lastIndexOf('\\')) + 1),
  };
}

/** Gets pictures from the user and keeps them as files of the app. */
@Injectable({ providedIn: 'root' })
export class PictureService {
  readonly PICTURE_QUALITY = 70;
  readonly PICTURE_MAX_WIDTH = 800;
  readonly PICTURE_MAX_HEIGHT = 800;

  private readonly injector = inject(Injector);
  private readonly camera = inject(Camera);
  private readonly files = inject(Files);
  private readonly store = inject(KeyValueStore);
  private readonly logger = inject(LoggerService);
  private readonly translation = inject(TranslationService);
  private readonly utility = inject(UtilityService);

  /** Whether the user still chooses between the camera and the library. */
  isChoosing = false;

  private readonly size = {
    quality: this.PICTURE_QUALITY,
    width: this.PICTURE_MAX_WIDTH,
    height: this.PICTURE_MAX_HEIGHT,
  };

  /**
   * Lets the user choose between the camera and the library. Gives the file addresses of the pictures, which
   * `splitPictureAddress` prepares for the copy; none when he changes his mind, or after a failure, of which he is told.
   */
  async addPictures(
    max = MAX_PICTURES,
    { camera, library }: PictureSources = { camera: true, library: true },
  ): Promise<string[]> {
    const keys = ['pictures.label', 'pictures.takeAPicture', 'pictures.selectFromLibrary', 'common.cancel'];
    const [user, { ActionSheetController }, header, take, select, cancel] = await Promise.all([
      this.store.get<{ country_id?: number | null }>('authentication.user'),
      import('@ionic/angular'),
      ...keys.map((key) => this.translation.translate(key)),
    ]);
    const mayPick = library && Number(user?.country_id) !== CAMERA_ONLY_COUNTRY;
    const sheet = await this.injector.get(ActionSheetController).create({
      header,
      buttons: [
        ...(camera ? [{ text: take, role: 'take' }] : []),
        ...(mayPick ? [{ text: select, role: 'select' }] : []),
        { text: cancel, role: 'cancel' },
      ],
    });
    await sheet.present();
    this.isChoosing = true;
    // A browser opens its file chooser only right after a tap.
    const { role } = await sheet.onWillDismiss();
    this.isChoosing = false;
    if (role === 'take') return this.takePicture();
    return role === 'select' ? this.selectPictures(max) : [];
  }

  takePicture(): Promise<string[]> {
    return this.ask('pictures.message.takeError', async () => [await this.camera.takePicture(this.size)]);
  }

  selectPictures(max = MAX_PICTURES): Promise<string[]> {
    return this.ask('pictures.message.selectError', () => this.camera.pickPictures({ max, ...this.size }));
  }

  /** Copies a picture into the app's files. Its new name is the one to store; null after a failure. */
  async savePictureInLibrary(data: PictureCopy): Promise<{ name: string } | null> {
    const { picturePath, pictureFileName, relatedModelUuid } = data;
    const result = { name: this.newFileName(relatedModelUuid, pictureFileName.split('.').pop() ?? '') };
    // Callers put "file://" in front of every directory, also where pictures have addresses of another kind.
    const source = `${picturePath.replace(/^file:\/\/(?=[a-z]+:)/i, '')}/${pictureFileName}`;
    try {
      await this.files.copyFrom(source, result.name);
    } catch (error) {
      void this.logger.error("Couldn't save image into Library.", { error: asText(error) });
      this.utility.presentI18nToast({ key: 'pictures.message.copyError', color: 'danger' });
      return null;
    }
    void this.logger.debug('Image saved to the Library', { data, result: JSON.stringify(result) });
    return result;
  }

  /** A name that tells the record and that no other picture of it has. */
  newFileName(relatedModelUuid: string, extension: string): string {
    return `${relatedModelUuid}_${Math.random().toString(36).slice(2)}.${extension}`;
  }

  /** Writes a drawn or edited picture into the app's files. Rejects on failure: its caller then keeps the old one. */
  async saveBase64JPGInLibrary(dataUrl: string, fileName: string): Promise<void> {
    try {
      const base64 = dataUrl.replace(/^data:image\/jpeg;base64,/, '');
      await this.files.write(fileName, this.base64toBlob(base64, 'image/jpeg'));
      const path = await this.files.nativeUri(fileName);
      void this.logger.debug('File saved as JPG', { fileName, path });
    } catch (error) {
      this.logEditorError('Could not save the image as JPG.', error);
      throw error;
    }
  }

  /** Writes a picture of any kind into the app's files; null after a failure. */
  async saveBase64PictureInLibrary(base64: string, fileName: string): Promise<{ name: string } | null> {
    try {
      await this.files.write(fileName, this.base64toBlob(base64.replace(/^data:[^,]*,/, '')));
      return { name: fileName };
    } catch (error) {
      this.logEditorError('Could not save the image.', error);
      return null;
    }
  }

  base64toBlob(base64: string, contentType = ''): Blob {
    return new Blob([Uint8Array.from(atob(base64), (character) => character.charCodeAt(0))], { type: contentType });
  }

  private async ask(errorKey: string, give: () => Promise<GivenPicture[]>): Promise<string[]> {
    this.utility.endNotices(FAILURES);
    const addresses: string[] = [];
    let loading: LoadingIndicator | undefined;
    try {
      const pictures = await give();
      if (pictures.length) loading = await this.utility.presentI18nLoadingP('pictures.message.loading');
      for (const picture of pictures) {
        // One that cannot be read does not cost the user the others.
        await picture().then(
          (address) => addresses.push(address),
          (error: unknown) => this.tell(errorKey, error),
        );
      }
    } catch (error) {
      this.tell(errorKey, error);
    } finally {
      loading?.dismiss();
    }
    return addresses;
  }

  private tell(key: string, error: unknown): void {
    void this.logger.error('No picture was added.', { section: 'picture-service', error: asText(error) });
    this.utility.presentI18nToast({ key, color: 'danger' });
  }

  private logEditorError(message: string, error: unknown): void {
    const section = 'specification-surface-photo-editor';
    void this.logger.error(message, { section, error, error_object_stringified: asText(error) });
  }
}

function asText(error: unknown): string {
  return JSON.stringify(blankSecrets(error));
}
