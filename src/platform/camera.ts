import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';

export interface PictureSize {
  quality: number;
  width: number;
  height: number;
}

/** What a browser says when its file chooser was closed. */
const CLOSED = /^(User cancelled|No files? selected)/;

/** The camera and the photo library. Pictures are given by their file addresses. */
@Injectable({ providedIn: 'root' })
export class Camera {
  private readonly native = Capacitor.isNativePlatform();

  /** Rejects when the user cancels. */
  async takePicture({ quality, width, height }: PictureSize): Promise<string> {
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
    return this.address(picture, { quality, width, height }, 'image/png');
  }

  /** None when the user closes the library without a choice. */
  async pickPictures({ max, quality, width, height }: PictureSize & { max: number }): Promise<string[]> {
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
    return Promise.all(results.slice(0, max).map((picture) => this.address(picture, { quality, width, height })));
  }

  /** A browser opens its file chooser only soon after a tap, and says nothing when it does not. */
  private checkTap(): void {
    if (!this.native && !navigator.userActivation.isActive) throw new Error('The tap was too long ago');
  }

  private async address(
    { uri, webPath }: { uri?: string; webPath?: string },
    size: PictureSize,
    type?: string,
  ): Promise<string> {
    if (this.native && uri) return uri;
    if (!webPath) throw new Error('The camera gave no picture');
    return this.native ? webPath : shrink(webPath, size, type);
  }
}

/**
 * A browser gives pictures as they are: this makes them as large as a phone would. Callers name their copy after
 * the address, so it ends with a file name.
 */
async function shrink(address: string, { quality, width, height }: PictureSize, type?: string): Promise<string> {
  const original = await (await fetch(address)).blob();
  const bitmap = await createImageBitmap(original);
  const scale = Math.min(1, width / bitmap.width, height / bitmap.height);
  const canvas = new OffscreenCanvas(Math.round(bitmap.width * scale), Math.round(bitmap.height * scale));
  canvas.getContext('2d')?.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
  bitmap.close();
  const format = type ?? (original.type === 'image/png' ? 'image/png' : 'image/jpeg');
  const picture = await canvas.convertToBlob({ type: format, quality: quality / 100 });
  URL.revokeObjectURL(address);
  return `${URL.createObjectURL(picture)}#picture.${format === 'image/png' ? 'png' : 'jpg'}`;
}
