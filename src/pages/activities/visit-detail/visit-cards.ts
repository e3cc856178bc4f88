import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { address } from '../../../core/address';
import { DateTimeHelper } from '../../../core/date-time-helper';
import { environment } from '../../../core/environment';
import { LoggerService } from '../../../core/logger.service';
import type { Visit } from '../../../database/entities/visits/visit';
import { Launcher } from '../../../platform/launcher';
import { campaignFields } from '../../../shared/campaigns/campaign-fields';
import { recordAddress } from '../../../shared/pages/record-address';
import type { RecordCard, RecordField } from '../../../shared/pages/record-field';
import { joinedAccountName } from '../../../shared/pages/record-texts';
import { standardListChoices } from '../../../shared/pages/standard-list-choices';
import { visitBadge } from '../../../shared/ui/approval-tone';
import { anHourAfter, endAfter } from '../../../shared/visits/visit-times';

const field = (label: string, name: keyof Visit & string, more: Partial<RecordField<Visit>> = {}) => ({
  label: `visits.form.${label}`,
  name,
  ...more,
});

const withEnd = ({ calendar_event_start: start, calendar_event_end: end }: Visit) =>
  start ? { calendar_event_end: endAfter(start, end) } : {};

function fromNow() {
  const start = DateTimeHelper.utcSqlDateTimeString();
  return { calendar_event_start: start, calendar_event_end: anHourAfter(start) };
}

/** The fields of a visit, of its time and of its campaign. */
export function visitCards(): RecordCard<Visit>[] {
  const activityTypes = standardListChoices('SelectionVisitActivityTypes');
  const launcher = inject(Launcher);
  const logger = inject(LoggerService);
  const router = inject(Router);
  const texts = inject(TranslateService);

  const openAccount = ({ account_uuid: uuid }: Visit) =>
    uuid && router.navigate(['/accounts/detail'], { queryParams: { account: recordAddress({ uuid }) } });
  const openInCrm = ({ account_uuid }: Visit) => {
    const page = address(environment.crm.baseUrl, 'account', account_uuid!);
    void logger.info(`Opening account page on CRM-web: ${page}`);
    return launcher.openBrowser(page);
  };
  const place = ({ account_primary_address_lat: lat, account_primary_address_lon: lon }: Visit) =>
    lat && lon ? [lat, lon] : [];
  const openMap = (visit: Visit) =>
    launcher.openBrowser(`${environment.placePages.baseUrl}/maps/place/${place(visit).join(',')}`);

  return [
    {
      title: 'visits.label',
      fields: [
        field('account', 'account_name', { locked: true, text: joinedAccountName('account'), open: openAccount }),
        field('status', 'status_id', { locked: true, badge: ({ status_id }) => visitBadge(status_id) }),
        field('crm', 'account_uuid', {
          locked: true,
          text: ({ account_uuid }) => (account_uuid ? (texts.instant('visits.openInCRM') as string) : ''),
          open: openInCrm,
        }),
        field('subject', 'calendar_event_subject'),
        field('startDate', 'calendar_event_start', {
          kind: 'time',
          also: withEnd,
          fill: { label: 'visits.form.now', values: fromNow },
        }),
        field('endDate', 'calendar_event_end', { kind: 'time', also: withEnd }),
        field('location', 'calendar_event_location'),
        field('activityTypes', 'activity_type_ids', { choices: () => activityTypes(), several: true }),
        field('coordinates', 'account_primary_address_lat', {
          locked: true,
          text: (visit) => place(visit).join(', '),
          open: openMap,
        }),
        field('visitNotes', 'visit_notes', { kind: 'long' }),
      ],
    },
    { title: 'campaigns.primary', fields: campaignFields('campaign_') },
  ];
}
