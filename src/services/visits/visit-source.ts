import type { IncludedRows, RowSource } from '../../sync/row-source';
import { wholeUnsent } from '../record-parts';

/** The time of a visit. One that does not name its visit belongs to the one that it came with. */
export const EVENT_ROWS: IncludedRows = {
  include: 'calendarEvent',
  table: 'calendar_events',
  columns: { eventable_uuid: (at, visit) => `ifnull(nullif(${at('eventable_uuid')}, ''), ${visit('uuid')})` },
};

const ofVisit = { visit_id: (_at: unknown, visit: (name: string) => string) => visit('id') };

/** What comes with a visit that is read. */
export const VISIT_ROWS: RowSource = {
  table: 'visits',
  hasChanges: (visit) => wholeUnsent('visits', visit),
  includes: [
    EVENT_ROWS,
    { include: 'primaryCampaign', table: 'campaigns' },
    { include: 'distributionSurveys', table: 'distribution_surveys', many: true, columns: ofVisit },
    { include: 'pricingSurveys', table: 'pricing_surveys', many: true, columns: ofVisit },
  ],
};

/** The campaigns of its account, with which a visit can deal. */
const CAMPAIGNS = { include: 'account.data.campaigns', many: true };
const SURVEYS = { include: 'surveys', many: true };

/** What comes with a visit that was created online: also all that a synchronisation would bring later. */
export const NEW_VISIT_ROWS: RowSource = {
  table: 'visits',
  includes: [
    ...VISIT_ROWS.includes!,
    { ...CAMPAIGNS, table: 'campaigns' },
    { ...CAMPAIGNS, table: 'visit_campaigns', columns: { ...ofVisit, campaign_id: 'id' } },
    { ...SURVEYS, table: 'surveys', includes: [{ include: 'questions', table: 'survey_questions', many: true }] },
    {
      ...SURVEYS,
      table: 'campaign_surveys',
      columns: {
        // Surveys without a campaign are linked to none.
        uuid: (at, visit) => `iif(${visit('primaryCampaign.data.id')} IS NULL, NULL, ${at('uuid')})`,
        campaign_id: (_at, visit) => visit('primaryCampaign.data.id'),
        survey_id: 'id',
      },
    },
  ],
};
