import { Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { columnValues, write } from '../../database/connection';
import { SpecificationAttachmentType, type Attachment } from '../../database/entities/system/attachment';
import { AttachmentService } from '../../sync/attachments/attachment.service';
import type { Read } from '../../sync/model-reading';
import { and, rule } from '../../sync/remote-query';
import { unsent } from '../../sync/row-markers';
import { LOCAL_SURFACES } from './surface-parents';

/** The photos of the surfaces. A file comes when its photo is shown. */
@Injectable({ providedIn: 'root' })
export class SpecificationSurfacePhotoService extends AttachmentService {
  override readonly modelStorageKey = 'specification-surface-photo';
  override readonly attachmentType = SpecificationAttachmentType.SPECIFICATION_SURFACE_PHOTO;
  override readonly uploadApiRoute = 'specification-surfaces';
  override readonly relatedModelEntity = 'SpecificationSurface';
  override readonly apiIncludes = ['specificationSurfaces'];
  override readonly saveLocally = false;

  protected override parents() {
    return { ...LOCAL_SURFACES, field: 'specificationSurfaces.uuid' };
  }

  /** The photos of a surface in their order. */
  async getSpecificationSurfacePhotos(surfaceUuid: string): Promise<Attachment[]> {
    const photos = await this.findLocalP({ deleted_at: null, type_id: this.attachmentType, related_model_uuid: surfaceUuid }); // prettier-ignore
    return photos.sort((a, b) => weightOf(a) - weightOf(b) || (a.created_at ?? '').localeCompare(b.created_at ?? ''));
  }

  /** How many photos each of the surfaces has; those without any are left out. */
  async countSpecificationSurfacePhotos(surfaceUuids: string[]): Promise<Map<string, number>> {
    const rows = await this.databaseService.rows({
      sql:
        'SELECT related_model_uuid, count(*) FROM attachments WHERE deleted_at IS NULL AND type_id = ? ' +
        'AND related_model_uuid IN (SELECT value FROM json_each(?)) GROUP BY related_model_uuid',
      values: [this.attachmentType, JSON.stringify(surfaceUuids)],
    });
    return new Map(rows as [string, number][]);
  }

  /** Captions and order are changed on other devices, too. */
  protected override async merge(read: Read): Promise<void> {
    await super.merge(read);
    const sql =
      'UPDATE attachments AS t SET meta = there.meta, updated_at = there.updated_at, synced_at = max(?, there.updated_at) ' +
      `FROM ${read.rows.table} AS there WHERE there.uuid IN (t.uuid, t.remote_uuid) AND there.updated_at > t.updated_at ` +
      `AND there.deleted_at IS NULL AND NOT ${unsent('t')}`;
    const values = [DateTimeHelper.utcSqlDateTimeString()];
    await write(this.databaseService, [{ sql, values }]);
    await this.removeReplaced(read.rows.table);
  }

  /** The photo may be gone because somebody has drawn on it: then his stands in its place at once. */
  protected override async tellLoss(uuid: string): Promise<void> {
    await super.tellLoss(uuid);
    const photo = await this.findOneLocalP({ uuid });
    const query = and(
      rule('type_id', 'equal', this.attachmentType),
      rule('specificationSurfaces.uuid', 'equal', photo?.related_model_uuid, 'string'),
    );
    try {
      const remoteAttachments = await this.findRemoteP({ query, include: this.apiIncludes, limit: 1000 });
      await this.insertRemoteAttachments({ remoteAttachments });
    } catch (error) {
      // The next synchronisation brings it.
      void this.logger.warn({ section: this.modelStorageKey, error }, 'The photos of a surface could not be read');
    }
  }

  /** Who draws on a photo replaces it: where a surface got one, the others may be gone. */
  private async removeReplaced(read: string): Promise<void> {
    const sql =
      'SELECT id FROM attachments WHERE type_id = ? AND id IS NOT NULL ' +
      `AND related_model_uuid IN (SELECT related_model_uuid FROM ${read}) ` +
      `AND ifnull(remote_uuid, uuid) NOT IN (SELECT uuid FROM ${read})`;
    await this.removeGone(await columnValues<number>(this.databaseService, { sql, values: [this.attachmentType] }));
  }
}

/** The weight of a photo that has none: it stands behind all others. */
export const LAST = Infinity;

export function weightOf(photo: Attachment): number {
  const weight = detailOf(photo, 'weight');
  return typeof weight === 'number' ? weight : LAST;
}

export const captionOf = (photo: Attachment): string => String(detailOf(photo, 'caption') ?? '');

/** A text that cannot be read counts as none, and stays as it is. */
function detailOf(photo: Attachment, name: 'caption' | 'weight'): unknown {
  try {
    return photo.metadata.find((entry) => entry[name] !== undefined)?.[name];
  } catch {
    return undefined;
  }
}
