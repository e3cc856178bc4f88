import { inject } from '@angular/core';
import { CampaignStatus, type Campaign } from '../../database/entities/campaigns/campaign';
import { CampaignTargetStatus, type CampaignTarget } from '../../database/entities/campaigns/campaign-target';
import type { CalendarEvent } from '../../database/entities/visits/calendar-event';
import { VisitStatus } from '../../database/entities/visits/visit';
import { type JoinRelation, NOT_DELETED, type WhereQuery } from '../../database/where-query';
import { CampaignTargetService } from '../../services/campaigns/campaign-target.service';
import { pagedList, type PagedList } from '../../shared/lists/paged-list';

/** An account at which a campaign is aimed, with one of the visits there for the campaign. */
export type TargetRow = CampaignTarget & {
  account_uuid?: string;
  account_name?: string;
  campaign_uuid?: string;
  campaign_name?: string;
  campaign_start_date?: Campaign['start_date'];
  campaign_end_date?: Campaign['end_date'];
  visit_uuid?: string | null;
  calendar_event_uuid?: string | null;
  calendar_event_subject?: CalendarEvent['subject'];
  calendar_event_start?: CalendarEvent['start'];
  calendar_event_end?: CalendarEvent['end'];
};

/** Nobody comes for these: their account still has to be visited. */
const CALLED_OFF = `${VisitStatus.CANCELED}, ${VisitStatus.REJECTED}`;

const RELATIONS: JoinRelation[] = [
  { table: 'campaigns', alias: 'campaign', property: 'id', joinProperty: 'campaign_id' },
  { table: 'accounts', alias: 'account', property: 'id', joinProperty: 'targetable_id' },
  {
    table: 'visits',
    alias: 'visit',
    property: 'account_id',
    joinProperty: 'targetable_id',
    onExtraQuery:
      'visit.deleted_at IS NULL AND visit.primary_campaign_id = campaign_target.campaign_id ' +
      `AND ifnull(visit.status_id, 0) NOT IN (${CALLED_OFF})`,
  },
  {
    table: 'calendar_events',
    alias: 'calendar_event',
    property: 'eventable_uuid',
    joinProperty: 'visit.uuid',
    onExtraQuery: 'calendar_event.deleted_at IS NULL',
  },
];

const OPEN: WhereQuery = {
  condition: 'AND',
  rules: [
    NOT_DELETED,
    { property: 'status_id', operator: '!=', value: CampaignTargetStatus.COMPLETED },
    { property: 'campaign.status_id', operator: '=', value: CampaignStatus.ACTIVE },
    { property: 'campaign.deleted_at', operator: '=', value: null },
    { property: 'account.uuid', operator: '!=', value: null },
    { property: 'account.deleted_at', operator: '=', value: null },
    {
      condition: 'OR',
      rules: [
        { property: 'visit.uuid', operator: '=', value: null },
        { property: 'visit.status_id', operator: '!=', value: VisitStatus.COMPLETED },
      ],
    },
  ],
  orderBy: { sort: 'campaign.start_date, campaign.name, account.name, visit.uuid' },
  limit: 15,
};

/** By its visit. Where the campaign plans none, only the device on which one was planned notes it at the target. */
export const isPlanned = (target: TargetRow): boolean => !!target.visit_uuid || target.hasCompletedVisitActivities();

/**
 * What running campaigns still ask for. A target with two visits has a row for each, less the completed ones. Call it
 * where a field is declared.
 */
export const openTargets = (): PagedList<TargetRow> =>
  pagedList<TargetRow>({
    service: inject(CampaignTargetService),
    where: OPEN,
    relations: RELATIONS,
    tables: ['campaigns', 'accounts', 'visits', 'calendar_events'],
    key: ({ uuid, visit_uuid }) => `${uuid} ${visit_uuid}`,
  });
