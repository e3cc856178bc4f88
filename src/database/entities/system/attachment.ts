import { integer, text } from 'drizzle-orm/sqlite-core';
import { readJson } from '../../../core/read-json';
import type { MergeRules } from '../../merge-rules';
import { entity, jsonText, syncableTable } from '../../entity';

export enum SpecificationAttachmentType {
  SPECIFICATION_REPORT = 220040,
  SPECIFICATION_PHOTO = 220041,
  SPECIFICATION_SURFACE_PHOTO = 220042,
  SPECIFICATION_CUSTOMER_LOGO = 220066,
}

export enum ReportAttachmentType {
  REPORT_TEMPLATE = 5500001,
  REPORT_ATTACHMENT = 5500002,
}

export enum AttachmentType {
  OTHER = 220016,
  PHOTO = 220053,
  ACCOUNT_PRODUCT_CLUSTER = 220099,
}

/** Photos have two of them: the caption first, then the weight, by which they are sorted. */
export interface AttachmentMetadata {
  caption?: string;
  weight?: number;
  [name: string]: unknown;
}

export const attachments = syncableTable(
  'attachments',
  {
    remote_uuid: text(),
    related_model_uuid: text(),
    type_id: integer().notNull(),
    file_path: text(),
    meta: jsonText(),
    title: text(),
    specification_id: integer(),
    survey_uuid: text(),
  },
  ['related_model_uuid', 'specification_id'],
);

/** A file that belongs to a row of another table. */
export class Attachment extends entity(attachments) {
  static readonly merging: MergeRules = { members: ['meta'] };

  get metadata(): AttachmentMetadata[] {
    if (!this.meta) return [{ caption: '' }, { weight: 100 }];
    return readJson<AttachmentMetadata[]>(this.meta) ?? [];
  }

  /** Takes a list or a single record. A text is JSON already and is stored as it is. */
  set metadata(value: AttachmentMetadata[] | AttachmentMetadata | string | null | undefined) {
    if (typeof value === 'string' && value) this.meta = value;
    else this.meta = JSON.stringify(value ? [value].flat() : [{ caption: '' }, { weight: 100 }]);
  }
}
