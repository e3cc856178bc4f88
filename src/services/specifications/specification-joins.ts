import { SpecificationAttachmentType } from '../../database/entities/system/attachment';
import { joinById, type JoinRelation } from '../../database/where-query';

/**
 * Of several pictures, as two devices may have taken them, the newest shows. What has not left yet has no id; the times of
 * others are those of their arrival.
 */
const newestPicture = (alias: string, type: SpecificationAttachmentType): JoinRelation => ({
  table: 'attachments',
  alias,
  property: 'related_model_uuid',
  joinProperty: 'uuid',
  onExtraQuery:
    `${alias}.uuid = (SELECT uuid FROM attachments AS picture WHERE picture.related_model_uuid = specification.uuid ` +
    `AND picture.type_id = ${type} AND picture.deleted_at IS NULL ORDER BY picture.id IS NOT NULL, picture.id DESC, picture.created_at DESC LIMIT 1)`,
});

const option = (alias: string, joinProperty: string): JoinRelation => ({
  table: 'std_list_items',
  alias,
  property: 'id',
  joinProperty,
});

/** What lists and screens show of a specification beside its own columns. One row for each specification. */
export const SPECIFICATION_JOINS: JoinRelation[] = [
  ...joinById('std_list_items', ['system_set']),
  ...joinById('users', ['owner', 'requester']),
  ...joinById('projects', ['project']),
  newestPicture('photo', SpecificationAttachmentType.SPECIFICATION_PHOTO),
  newestPicture('customer_logo', SpecificationAttachmentType.SPECIFICATION_CUSTOMER_LOGO),
  option('project_country', 'project.country_id'),
  option('project_paint_lifecycle', 'project.paint_lifecycle_id'),
];
