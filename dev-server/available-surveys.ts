import { Hono } from 'hono';
import { CampaignStatus } from '../src/database/entities/campaigns/campaign';
import type { BackendData } from './data';
import type { SignedIn } from './signed-in';
import type { Row } from './table';

/** The surveys that can be answered at an account or during a visit, by campaign. */
export function availableSurveys(data: BackendData): Hono<SignedIn> {
  const app = new Hono<SignedIn>();
  app.get('/accounts/available-surveys/:uuid', (c) =>
    c.json({ data: offers(data, data.existing('accounts', c.req.param('uuid'))) }),
  );
  app.get('/visits/available-surveys/:uuid', (c) => {
    const visit = data.existing('visits', c.req.param('uuid'));
    const account = data.table('accounts').where('id', visit['account_id'])[0];
    return c.json({ data: account ? offers(data, account, visit) : [] });
  });
  return app;
}

function offers(data: BackendData, account: Row, visit?: Row): object[] {
  const responses = visit ? data.table('survey_responses').where('respondable_id', visit.id) : [];
  const isAnswered = (survey: Row, campaign: Row) =>
    responses.some(
      (row) => row['survey_id'] === survey.id && row['campaign_id'] === campaign.id && row['complete'] === 1,
    );
  return campaignsOf(data, account, visit).flatMap((campaign) => {
    const visits = data.table('campaign_visits').where('campaign_id', campaign.id);
    const ids = new Set(visits.flatMap((row) => (row['survey_ids'] as number[] | null) ?? []));
    const surveys = [...ids].flatMap((id) => data.table('surveys').where('id', id));
    if (surveys.length === 0) return [];
    return {
      campaign_id: campaign.id,
      campaign_name: campaign['name'],
      surveys: surveys.map((survey) => ({
        survey_id: survey.id,
        survey_title: survey['title'],
        is_available: !isAnswered(survey, campaign),
      })),
    };
  });
}

/** The running campaigns that are aimed at the account, and the one that the visit was planned for. */
function campaignsOf(data: BackendData, account: Row, visit?: Row): Row[] {
  const targets = data.table('campaign_targets').where('targetable_id', account.id);
  const ids = [visit?.['primary_campaign_id'], ...targets.map((target) => target['campaign_id'])];
  const campaigns = new Set(ids.flatMap((id) => data.table('campaigns').where('id', id)));
  const today = data.today();
  return [...campaigns].filter(
    (campaign) =>
      campaign['status_id'] === CampaignStatus.ACTIVE &&
      String(campaign['start_date'] ?? '').slice(0, 10) <= today &&
      (!campaign['end_date'] || String(campaign['end_date']).slice(0, 10) >= today),
  );
}
