/*
 * Describes the columns of the specifications table: label, relative width and how to get the
 * value from a row. The status column is added at the end for users who may request approvals. The
 * services are injected while the function runs, so it has to be called in an injection context,
 * and the values are read later, row by row.
 */
import { inject } from '@angular/core';
import type { Specification } from '../../../database/entities/specifications/specification';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import type { ListColumn } from '../../../shared/lists/list-column';
import { DateFormatPipe } from '../../../shared/pipes/date-format.pipe';
import { specificationBadge } from '../../../shared/ui/approval-tone';

/** The list of specifications as a table. For field initialisers. */
export function specificationColumns(): ListColumn<Specification>[] {
  const dates = inject(DateFormatPipe);
  // Asked once, when the columns are made: a permission that changes later shows up only when the
  // page is made again.
  const followsApprovals = inject(CurrentUser).may(Permission.REQUEST_SPECIFICATION_APPROVAL_QUORVANE_APP);
  const columns: ListColumn<Specification>[] = [
    { label: 'specifications.form.name', width: 5, value: ({ name }) => name },
    { label: 'forms.labels.id', width: 2, value: ({ id }) => id },
    {
      label: 'projects.form.name',
      width: 4,
      value: ({ project_name }) => project_name,
      empty: 'common.na',
      wideOnly: true,
    },
    { label: 'specifications.form.requester', width: 3, value: ({ requester_fullname }) => requester_fullname },
    { label: 'specifications.form.systemSet', width: 3, value: ({ system_set_value }) => system_set_value },
    { label: 'specifications.form.types', width: 4, value: ({ types }) => types, wideOnly: true },
    {
      label: 'specifications.form.dueDate',
      width: 3,
      // The pipe is used as a plain service here, as the value is worked out in code and not in a
      // template.
      value: ({ date_due }) => dates.transform(date_due, 'll'),
      phone: 'detail',
    },
  ];
  if (!followsApprovals) return columns;
  return [
    ...columns,
    {
      label: 'specifications.status',
      width: 3,
      // A specification may have no badge. The text is then undefined, and the column falls back
      // on its `empty` label.
      value: (specification) => specificationBadge(specification)?.text,
      isKey: true,
      empty: 'common.na',
      // Without a badge there is no tone either, so the fallback label is shown in the tone
      // 'open'.
      tone: (specification) => specificationBadge(specification)?.tone ?? 'open',
    },
  ];
}
