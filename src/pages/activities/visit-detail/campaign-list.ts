/*
 * Describes the campaigns of a visit as a related list, showing the name and period of each and
 * opening the campaign's page on request. The row's campaign uuid and visit id go along in the
 * address.
 */
import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import type { Visit } from '../../../database/entities/visits/visit';
import type { VisitCampaign } from '../../../database/entities/visits/visit-campaign';
import { VisitCampaignService } from '../../../services/visits/visit-campaign.service';
import { nameColumn } from '../../../shared/lists/list-column';
import type { RelatedList } from '../../../shared/lists/related-list.component';
import { recordAddress } from '../../../shared/pages/record-address';
import { formatWallTime } from '../../../shared/pipes/wall-time';

/** A day without a time, which is the same in every zone. */
const day = (stored: string | null | undefined) => (stored ? formatWallTime(stored.slice(0, 10), 'DD-MM-YYYY') : 'N/A');

/** The running campaigns with which a visit can deal. */
export function campaignList(): RelatedList<Pick<Visit, 'id'>, VisitCampaign> {
  // As `inject` is used here, the function has to be called within an injection context.
  const router = inject(Router);
  const service = inject(VisitCampaignService);
  const texts = inject(TranslateService);

  return {
    title: 'campaigns.label',
    empty: 'campaigns.message.noCampaigns',
    columns: nameColumn(
      ({ campaign_name }) => campaign_name,
      ({ campaign_start_date: start, campaign_end_date: end }) =>
        `${day(start)} ${texts.instant('forms.labels.until')} ${day(end)}`,
    ),
    service,
    tables: ['campaigns'],
    // A visit whose id is still null gets an empty list without a query. The arrow is async, so
    // both branches give a promise.
    read: async ({ id }) => (id === null ? [] : service.getActiveCampaignsByVisit(id)),
    // The uuid is asserted, not checked: a row without one must not reach this. The visit id
    // travels as a separate parameter beside the campaign's address.
    open: ({ campaign_uuid, visit_id }) =>
      router.navigate(['/campaigns/detail'], {
        queryParams: { campaign: recordAddress({ uuid: campaign_uuid! }), visitId: visit_id },
      }),
  };
}
