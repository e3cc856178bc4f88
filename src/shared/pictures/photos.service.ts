import { inject, Injectable } from '@angular/core';
import { PictureService, splitPictureAddress } from '../../core/picture.service';
import type { Attachment } from '../../database/entities/system/attachment';
import { NOT_DELETED } from '../../database/where-query';
import { Files } from '../../platform/files';
import { AttachmentService } from '../../sync/attachments/attachment.service';

/** The record that photos belong to, and their type. */
export type PhotoOwner = Pick<Attachment, 'related_model_uuid' | 'type_id'>;
export type PhotoValues = PhotoOwner & Partial<Attachment>;

/** What a photo is shown by; rows that join it may name no more. */
export type ShownPhoto = Pick<Attachment, 'uuid'> & Partial<Pick<Attachment, 'file_path'>>;

/**
 * The photos of any record, each a row of `attachments` with its file. The user gives them through `PictureService`.
 * Sending them is up to the screen.
 */
@Injectable({ providedIn: 'root' })
export class PhotosService {
  private readonly attachments = inject(AttachmentService);
  private readonly files = inject(Files);
  private readonly pictures = inject(PictureService);
  private fetching: Promise<unknown> = Promise.resolve();

  /** Newest first: by id, since the times of those from other devices are those of their arrival. */
  async of({ related_model_uuid, type_id }: PhotoOwner): Promise<Attachment[]> {
    const photos = await this.attachments.findLocalWhereP({
      condition: 'AND',
      rules: [
        { property: 'related_model_uuid', operator: '=', value: related_model_uuid },
        { property: 'type_id', operator: '=', value: type_id },
        NOT_DELETED,
      ],
      orderBy: { sort: 'created_at', order: 'DESC' },
    });
    // What has not left yet has no id, and is newer than all that have one.
    return photos.sort((a, b) => (b.id ?? Infinity) - (a.id ?? Infinity) || 0);
  }

  /** Keeps pictures by their addresses. One that cannot be copied is told to the user and left out. */
  async keep(addresses: string[], valuesOf: (place: number) => PhotoValues): Promise<Attachment[]> {
    const copies = await Promise.all(
      addresses.map(async (address, place) => {
        const values = valuesOf(place);
        const relatedModelUuid = values.related_model_uuid!;
        const copy = await this.pictures.savePictureInLibrary({ ...splitPictureAddress(address), relatedModelUuid });
        return copy ? [{ ...values, file_path: copy.name }] : [];
      }),
    );
    const photos = copies.flat();
    if (!photos.length) return [];
    const kept = await this.attachments.upsertLocalP(photos);
    // Until now the user could have tried again. Those that could not be copied still can be.
    addresses.forEach((address, place) => copies[place].length && URL.revokeObjectURL(address.split('#')[0]));
    return kept;
  }

  /** The old photo goes once the new one is stored. Nothing changes when that fails, of which the user is told. */
  async replace(old: Attachment | null | undefined, address: string, values: PhotoValues): Promise<Attachment | null> {
    const [photo] = await this.keep([address], () => values);
    if (!photo) return null;
    await this.remove(old);
    return photo;
  }

  remove(photo: Attachment | null | undefined): Promise<void> {
    return this.attachments.deleteP(photo);
  }

  /**
   * An address that an image may show; in a browser the caller revokes it. A file that is not here is fetched, one
   * after another, unless it is no longer wanted when its turn comes. Null when it cannot be had now.
   */
  async url({ uuid, file_path }: ShownPhoto, isWanted: () => boolean = () => true): Promise<string | null> {
    const isHere = !!file_path && (await this.files.exists(file_path));
    const file = isHere ? file_path : await this.inTurn(async () => isWanted() && this.attachments.fileOf({ uuid }));
    return file ? this.files.url(file) : null;
  }

  private inTurn<Result>(fetch: () => Promise<Result>): Promise<Result> {
    const turn = this.fetching.then(fetch);
    this.fetching = turn.catch(() => undefined);
    return turn;
  }
}
