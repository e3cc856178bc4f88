import type { SyncableEntity } from '../../database/entity';
import type { RecordField } from './record-field';
import { written } from './record-texts';

type Written = SyncableEntity & { created_by_fullname?: string | null; modified_by_fullname?: string | null };

/** Who made a record, who changed it last, and when. The names come from the joins `created_by` and `modified_by`. */
export const WRITTEN_FIELDS: RecordField<Written>[] = [
  {
    label: 'common.createdBy',
    name: 'created_at',
    onlyShown: true,
    text: (record) => written(record.created_by_fullname, record.created_at),
  },
  {
    label: 'common.modifiedBy',
    name: 'updated_at',
    onlyShown: true,
    text: (record) => written(record.modified_by_fullname || record.created_by_fullname, record.updated_at),
  },
];
