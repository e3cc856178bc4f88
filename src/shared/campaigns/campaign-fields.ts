import type { RecordField } from '../pages/record-field';

type Name = 'name' | 'description' | 'start_date' | 'end_date' | 'objective' | 'conclusion';

const FIELDS: [string, Name][] = [
  ['name', 'name'],
  ['description', 'description'],
  ['objective', 'objective'],
  ['conclusion', 'conclusion'],
  ['startDate', 'start_date'],
  ['endDate', 'end_date'],
];

/** What a campaign is about, for reading. On a record that joined it, its columns begin with a prefix. */
export const campaignFields = <Entity>(prefix = ''): RecordField<Entity>[] =>
  FIELDS.map(([label, name]) => ({
    label: `campaigns.form.${label}`,
    name: `${prefix}${name}` as keyof Entity & string,
    locked: true,
    ...(name.endsWith('_date') && { kind: 'day' }),
  }));
