/*
 * Describes which fields of a project are shown, in which cards and in which order, without
 * holding a project itself. The result has two groups, so that the page can put other content
 * between them. Plain fields only name a property; dates and amounts also carry a function that
 * makes their text from the whole project.
 */
import { inject } from '@angular/core';
import type { Project } from '../../../database/entities/projects/project';
import type { RecordCard, RecordField } from '../../../shared/pages/record-field';
import { DateFormatPipe } from '../../../shared/pipes/date-format.pipe';
import { MoneyPipe } from '../../../shared/pipes/money.pipe';

/**
 * Puts the label under projects.form, so 'street' becomes 'projects.form.street'. Without a text
 * function, text stays undefined.
 */
const field = (
  label: string,
  name: RecordField<Project>['name'],
  text?: RecordField<Project>['text'],
): RecordField<Project> => ({ label: `projects.form.${label}`, name, text });

/** The fields of a project. */
// prettier-ignore
export function projectCards(): Record<'general' | 'address', RecordCard<Project>[]> {
  // inject() works only in an injection context, so projectCards() has to be called from a field
  // initialiser or a constructor.
  const dates = inject(DateFormatPipe);
  const money = inject(MoneyPipe);
  // Keeps the first ten characters, so '2024-05-06 08:00:00' is formatted as '2024-05-06'. A
  // missing date skips the cut and reaches the pipe as undefined.
  const day = (label: string, name: 'painting_start_date' | 'painting_end_date' | 'suggested_repaint_date') =>
    field(label, name, (project) => dates.transform(project[name]?.slice(0, 10), 'LL'));
  // Where the pipe gives no text, the currency alone is shown, and an empty text if that is
  // missing too.
  const amount = (value: number | null, currency: string | null | undefined) =>
    money.transform(value, currency) || currency || '';

  // Its label lies outside projects.form, so it is written out instead of going through field().
  // Like the next two fields it is used in both general cards, so a change here shows in both.
  const owner: RecordField<Project> = { label: 'forms.labels.owner', name: 'owner_fullname' };
  const paintLifecycle = field('paintLifecycle', 'paint_lifecycle_value');
  const totalPaintValue = field('totalPaintValue', 'total_paint_value', (project) =>
    amount(project.total_paint_value, project.total_paint_value_currency));

  return {
    general: [
      { fields: [owner, totalPaintValue, paintLifecycle] },
      {
        title: 'projects.labels.general',
        fields: [
          field('name', 'name'),
          owner,
          { ...field('status', 'status_value'), empty: 'common.na' },
          field('projectExternalId', 'external_id'),
          field('primaryBrand', 'primary_nrv_brand_value'),
          field('industrySector', 'industry_sector_value'),
          { ...day('paintingStartDate', 'painting_start_date'), startsRow: true },
          day('paintingEndDate', 'painting_end_date'),
          day('suggestedRepaintDate', 'suggested_repaint_date'),
          field('paintDevelopment', 'paint_development'),
          totalPaintValue,
          field('grossDevelopmentValue', 'gross_development_value', (project) =>
            amount(project.gross_development_value, project.gross_development_value_currency_value)),
          { ...field('latitude', 'lat'), startsRow: true },
          field('longitude', 'lon'),
          field('salesRegion', 'region_of_sales_value'),
          field('funding', 'funding_value'),
          paintLifecycle,
        ],
      },
    ],
    address: [
      {
        title: 'projects.labels.address',
        fields: [
          field('street', 'street'),
          field('province', 'province'),
          field('postalCode', 'postalcode'),
          field('state', 'state'),
          field('city', 'city'),
          { ...field('country', 'country_value'), empty: 'common.na' },
          field('district', 'district'),
        ],
      },
    ],
  };
}
