export interface PictureSize {
  quality: number;
  width: number;
  height: number;
}

export type PictureType = 'image/jpeg' | 'image/png';

/**
 * Makes a picture no larger than wanted, upright and of a type that everybody can see. Without a `type` it becomes a JPEG
 * unless it is a PNG. One that is so already is not compressed once more.
 */
export async function fitted(
  picture: Blob,
  { quality, width, height }: PictureSize,
  type?: PictureType,
): Promise<Blob> {
  const found = await typeOf(picture);
  const wanted = type ?? found ?? 'image/jpeg';
  const bitmap = await createImageBitmap(picture);
  try {
    const scale = Math.min(1, width / bitmap.width, height / bitmap.height);
    if (scale === 1 && found === wanted) return picture.slice(0, picture.size, wanted);
    const side = (length: number) => Math.max(1, Math.round(length * scale));
    const canvas = new OffscreenCanvas(side(bitmap.width), side(bitmap.height));
    const context = canvas.getContext('2d')!;
    context.imageSmoothingQuality = 'high';
    context.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
    return await canvas.convertToBlob({ type: wanted, quality: quality / 100 });
  } finally {
    // A photo takes 50 MB here.
    bitmap.close();
  }
}

/** By its first bytes: cameras write a JPEG into whatever file they are given, also into one that is named "png". */
async function typeOf(picture: Blob): Promise<PictureType | undefined> {
  const [first, second] = new Uint8Array(await picture.slice(0, 2).arrayBuffer());
  if (first === 0xff && second === 0xd8) return 'image/jpeg';
  return first === 0x89 && second === 0x50 ? 'image/png' : undefined;
}
