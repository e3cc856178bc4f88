import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { fitted, type PictureSize, type PictureType } from './picture-size';

/**
 * A picture that the user took or chose. Calling it makes it as large as it was wanted and gives its address: one after
 * another, since each takes much memory meanwhile.
 */
export type GivenPicture = () => Promise<string>;

interface Result {
  uri?: string;
  webPath?: string;
  /** A JPEG as base64 text, on phones hardly smaller than what is wanted. */
  thumbnail?: string;
}

/** What a browser says when its file chooser was closed. */
const CLOSED = /^(User cancelled|No files? selected)/;

/** The camera and the photo library. */
@Injectable({ providedIn: 'root' })
export class Camera {
  private readonly native = Capacitor.isNativePlatform();

  /** Rejects when the user cancels. */
  async takePicture({ quality, width, height }: PictureSize): Promise<GivenPicture> {
    this.checkTap();
    const { Camera, EncodingType } = await import('@capacitor/camera');
    const picture = await Camera.takePhoto({
      quality,
      targetWidth: width,
      targetHeight: height,
      encodingType: EncodingType.PNG,
      editable: Capacitor.getPlatform() === 'ios' ? 'in-app' : 'no',
      saveToGallery: true,
      webUseInput: true,
    });
    return () => this.address(picture, { quality, width, height }, 'image/png');
  }

  /** None when the user closes the library without a choice. */
  async pickPictures({ max, quality, width, height }: PictureSize & { max: number }): Promise<GivenPicture[]> {
    this.checkTap();
    const { Camera, CameraErrorCode } = await import('@capacitor/camera');
    const { results } = await Camera.chooseFromGallery({
      allowMultipleSelection: max > 1,
      limit: max,
      quality,
      targetWidth: width,
      targetHeight: height,
      presentationStyle: 'fullscreen',
      webUseInput: true,
    }).catch((error: { code?: string; message?: string }) => {
      if (error.code === CameraErrorCode.ChooseMediaCancelled || CLOSED.test(error.message ?? ''))
        return { results: [] };
      throw error;
    });
    // A browser's file chooser knows no limit.
    return results.slice(0, max).map((picture) => {
      // Android copies each picture that is not on the phone into the same file, which has the last one in the end.
      const isOverwritten = results.some((other) => other !== picture && !!other.uri && other.uri === picture.uri);
      const { thumbnail } = picture;
      return () => this.address(isOverwritten ? { thumbnail } : picture, { quality, width, height });
    });
  }

  /** A browser opens its file chooser only soon after a tap, and says nothing when it does not. */
  private checkTap(): void {
    if (!this.native && !navigator.userActivation.isActive) throw new Error('The tap was too long ago');
  }

  /**
   * Browsers and most phones give pictures as their cameras made them, whatever size was asked for. Callers name their copy
   * after the address, so it ends with a file name.
   */
  private async address({ uri, webPath, thumbnail }: Result, size: PictureSize, type?: PictureType): Promise<string> {
    const given = (this.native && uri) || webPath;
    const sources = given ? [Capacitor.convertFileSrc(given)] : [];
    // Not every phone shows apps its own kind of photos. The small picture that comes with each is a JPEG.
    if (this.native && thumbnail) sources.push(`data:image/jpeg;base64,${thumbnail}`);
    let failure: unknown = new Error('The camera gave no picture');
    try {
      for (const source of sources) {
        try {
          const picture = await fitted(await (await fetch(source)).blob(), size, type);
          return `${URL.createObjectURL(picture)}#picture.${picture.type === 'image/png' ? 'png' : 'jpg'}`;
        } catch (error) {
          failure = error;
        }
      }
      throw failure;
    } finally {
      if (given?.startsWith('blob:')) URL.revokeObjectURL(given);
      else if (given) await removeTemporary(given).catch(() => undefined);
    }
  }
}

/** Removes a file that the camera made for the app alone. All others are the user's own photos. */
async function removeTemporary(address: string): Promise<void> {
  const { Directory, Filesystem } = await import('@capacitor/filesystem');
  const directory = Directory.Temporary;
  const { uri } = await Filesystem.getUri({ path: '', directory });
  // iOS knows this folder by two names.
  const [folder, file] = [uri, address].map((path) => path.replace(/^(file:\/\/)?(\/private)?/, '').replace(/\/$/, ''));
  if (file.startsWith(`${folder}/`)) await Filesystem.deleteFile({ path: file.slice(folder.length + 1), directory });
}
