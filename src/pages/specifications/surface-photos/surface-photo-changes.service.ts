import { inject, Injectable } from '@angular/core';
import { LoggerService } from '../../../core/logger.service';
import { PictureService } from '../../../core/picture.service';
import type { Attachment } from '../../../database/entities/system/attachment';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import {
  captionOf,
  LAST,
  SpecificationSurfacePhotoService,
  weightOf,
} from '../../../services/specifications/specification-surface-photo.service';
import { PhotosService } from '../../../shared/pictures/photos.service';

/** What a user does with the photos of a surface. Each change is stored at once and leaves by jobs of its own. */
@Injectable({ providedIn: 'root' })
export class SurfacePhotoChanges {
  private readonly logger = inject(LoggerService);
  private readonly photos = inject(PhotosService);
  private readonly pictures = inject(PictureService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly service = inject(SpecificationSurfacePhotoService);

  /** They stand behind those that are there. */
  async add(surfaceUuid: string, addresses: string[]): Promise<void> {
    const maxIndex = await this.arrange(await this.service.getSpecificationSurfacePhotos(surfaceUuid));
    void this.logger.info('Adding new photo', { maxIndex });
    const added = await this.photos.keep(addresses, (place) => ({
      related_model_uuid: surfaceUuid,
      type_id: this.service.attachmentType,
      meta: metaOf('', maxIndex + place + 1),
    }));
    await this.send(added);
  }

  async move({ uuid, related_model_uuid }: Attachment, by: -1 | 1): Promise<void> {
    const photos = await this.service.getSpecificationSurfacePhotos(related_model_uuid!);
    const from = photos.findIndex((photo) => photo.uuid === uuid);
    const to = from + by;
    if (from < 0 || !photos[to]) return;
    [photos[from], photos[to]] = [photos[to], photos[from]];
    void this.logger.debug('Moving photo from one position to another position', { from, to });
    await this.arrange(photos);
  }

  async remove(photo: Attachment): Promise<void> {
    await this.service.deleteP(photo);
    await this.send([photo]);
  }

  /** With a drawing the photo is replaced by the picture that has both. False when it was deleted meanwhile. */
  async edit(uuid: string, caption: string, drawn?: string): Promise<boolean> {
    const photo = await this.service.findOneLocalP({ uuid, deleted_at: null });
    if (!photo) return false;
    const isTyped = caption !== captionOf(photo);
    // A new photo takes its place, in which nobody could merge what another device has noted of the old one.
    if (drawn) await this.service.readNewer([uuid]);
    const newest = (await this.service.findOneLocalP({ uuid })) ?? photo;
    const meta = isTyped ? metaOf(caption, weightOf(newest)) : newest.meta;
    if (drawn) await this.replace(photo, meta, drawn);
    else if (meta !== newest.meta) await this.store([{ uuid, meta }]);
    return true;
  }

  private async replace(photo: Attachment, meta: string | null, picture: string): Promise<void> {
    const { related_model_uuid, type_id } = photo;
    const file_path = this.pictures.newFileName(related_model_uuid!, 'jpg');
    await this.pictures.saveBase64JPGInLibrary(picture, file_path);
    const fresh = await this.service.upsertLocalP({ related_model_uuid, type_id, file_path, meta });
    await this.service.deleteP(photo);
    await this.send([fresh, photo]);
  }

  /** Stores the photos in the order given, by their weights, and gives the weight of the last one. */
  private async arrange(photos: Attachment[]): Promise<number> {
    const weights = weightsFor(photos);
    const isMoved = (photo: Attachment, place: number) => weightOf(photo) !== weights[place];
    const rows = photos.map((photo, place) => ({ uuid: photo.uuid, meta: metaOf(captionOf(photo), weights[place]) }));
    await this.store(rows.filter((_, place) => isMoved(photos[place], place)));
    return weights.at(-1) ?? 0;
  }

  private async store(rows: Pick<Attachment, 'uuid' | 'meta'>[]): Promise<void> {
    if (!rows.length) return;
    await this.service.upsertLocalP(rows);
    await this.send(rows);
  }

  private send(rows: Pick<Attachment, 'uuid'>[]): Promise<void> {
    const records = rows.map(({ uuid }) => ({ table: 'attachments', uuid }));
    return this.savedRecords.send(records, 'at once');
  }
}

/** The weights that the photos have, in rising order. Where some are missing or equal, all are numbered anew. */
function weightsFor(photos: Attachment[]): number[] {
  const weights = photos.map(weightOf).sort((a, b) => a - b);
  const isClear = weights.every((weight, place) => weight !== LAST && weight !== weights[place - 1]);
  return isClear ? weights : photos.map((_, place) => place + 1);
}

const metaOf = (caption: string, weight: number): string =>
  JSON.stringify([{ caption }, ...(weight === LAST ? [] : [{ weight }])]);
