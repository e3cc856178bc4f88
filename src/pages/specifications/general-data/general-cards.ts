/*
 * Describes the general data of a specification as three cards of fields, for a page that draws
 * and stores them. Choices, locks and visibility are mostly functions, so that they follow the
 * open specification, the user and the standard lists after the cards are built. Editable fields
 * go through field, which adds the lock of their column; address fields go through shown and stay
 * locked. Since generalCards injects its services itself, it must run in an injection context.
 */
import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { SpecificationType, type Specification } from '../../../database/entities/specifications/specification';
import { CurrentUser } from '../../../session/current-user';
import { Permission as P } from '../../../session/permission';
import type { RecordCard, RecordField } from '../../../shared/pages/record-field';
import { standardListChoices } from '../../../shared/pages/standard-list-choices';
import { OpenSpecification } from '../open-specification';
import { LOCKED_WITH } from '../specification-lock';

type Field = RecordField<Specification>;

/** Some countries work without them. */
const EXTENDED_TYPES = [SpecificationType.NEN, SpecificationType.WARRANTY, SpecificationType.MAINTENANCE_SCHEME];

/**
 * For data of the project, which can be read here but not changed.
 */
const shown = (label: string, name: Field['name']): Field => ({ label: `projects.form.${label}`, name, locked: true });

/** The fields of a specification. For field initialisers. */
export function generalCards(): RecordCard<Specification>[] {
  const open = inject(OpenSpecification);
  const texts = inject(TranslateService);
  const user = inject(CurrentUser);
  const systemSets = standardListChoices('SelectionSpecificationSystemSets');
  const types = standardListChoices('SelectionSpecificationTypes');

  // A column without an entry in LOCKED_WITH is free; the others follow the lock that their entry
  // names.
  const isLocked = (column: string) => !!LOCKED_WITH[column] && open.isLocked(LOCKED_WITH[column]);
  // What stands in more is spread last and wins. A field that brings its own locked therefore
  // loses the one made here and has to call isLocked itself.
  const field = (label: string, name: Field['name'], more: Partial<Field> = {}): Field => ({
    ...{ label, name },
    // The column goes before the name: status is stored in is_open, so its lock is looked up under
    // is_open.
    locked: () => isLocked(more.column ?? name),
    ...more,
  });

  /** The user's own, and the stored one, so that it can be seen and chosen back. */
  const offeredSets = () => {
    // A user with sets 1 and 2 who opens a specification with set 5 is offered 1, 2 and 5. Ids are
    // compared as strings, because the list may hold them as numbers.
    const ids = [...(user.user()?.systemSetIds ?? []), String(open.specification()?.system_set_id)];
    return systemSets().filter(({ value }) => ids.includes(String(value)));
  };
  const offeredTypes = () => {
    // This permission takes away: who has it is not offered the three extended types, and who
    // lacks it sees the full list.
    const hidden = user.may(P.SHOW_SPECIFICATION_TYPES_WITHOUT_NEN_WARRANTY_MAINTENANCESCHEME_AT_SPECIFICATION_PAGE_QUORVANE_APP) ? EXTENDED_TYPES : []; // prettier-ignore
    return types()
      .filter(({ value }) => !hidden.includes(value as SpecificationType))
      .map(({ value, text }) => ({ value: String(value), text }));
  };
  // Goes through the full list of types, not the offered ones, so that a stored type that is
  // hidden from this user still gets its name. The names follow the order of that list, not the
  // order in which they were chosen.
  const typeNames = (specification: Specification) => {
    const chosen = specification.getTypeIds();
    const named = types().filter(({ value }) => chosen.includes(String(value)));
    return named.map(({ text }) => texts.instant(text) as string).join(', ');
  };

  return [
    {
      title: 'specifications.labels.general',
      fields: [
        field('specifications.form.name', 'name'),
        field('specifications.form.totalPaintValue', 'total_paint_value', { kind: 'number' }),
        field('specifications.form.fillmoraProValue', 'fillmora_pro_value', {
          kind: 'number',
          // The right to update is enough to see the field, even without the right to read.
          shown: () =>
            user.mayAny(
              P.READ_SPECIFICATIONS_FIELD_FILLMORA_PRO_VALUE,
              P.UPDATE_SPECIFICATIONS_FIELD_FILLMORA_PRO_VALUE,
            ),
          // Replaces the default lock, so it repeats the check on the column next to the one on
          // the permission. Either of them locks the field.
          locked: () => !user.may(P.UPDATE_SPECIFICATIONS_FIELD_FILLMORA_PRO_VALUE) || isLocked('fillmora_pro_value'),
        }),
        field('specifications.form.status.label', 'status', {
          column: 'is_open',
          // The values are strings, and stand for the two states of is_open.
          choices: () => [
            { value: '1', text: 'specifications.form.status.open' },
            { value: '0', text: 'specifications.form.status.completed' },
          ],
        }),
        field('specifications.form.systemSet', 'system_set_id', { choices: offeredSets }),
        field('specifications.form.types', 'type_ids', {
          choices: offeredTypes,
          several: true,
          // Those that are not offered stay, and are named.
          text: typeNames,
        }),
        field('specifications.form.adviseDate', 'date_advise', { kind: 'day', clearable: true }),
        field('specifications.form.dueDate', 'date_due', { kind: 'day', clearable: true }),
        field('specifications.form.contactPerson', 'requester_fullname', { locked: true }),
      ],
    },
    {
      title: 'specifications.labels.visit',
      fields: [
        field('specifications.form.dateReportVisit', 'date_visit', { kind: 'day', clearable: true }),
        field('specifications.form.visitReportNotes', 'visit_notes', { kind: 'long' }),
      ],
    },
    {
      title: 'specifications.labels.projectAddress',
      fields: [
        shown('street', 'project_street'),
        shown('city', 'project_city'),
        shown('province', 'project_province'),
        shown('country', 'project_country_value'),
        shown('postalCode', 'project_postalcode'),
        shown('district', 'project_district'),
        shown('state', 'project_state'),
      ],
    },
  ];
}
