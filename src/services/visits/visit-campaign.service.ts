import { Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { write } from '../../database/connection';
import { CampaignStatus } from '../../database/entities/campaigns/campaign';
import { VisitCampaign } from '../../database/entities/visits/visit-campaign';

/** The campaigns with which a visit can deal: those aimed at its account. Only the device links them. */
@Injectable({ providedIn: 'root' })
export class VisitCampaignService extends BaseLocalModelService<VisitCampaign> {
  readonly modelType = VisitCampaign;
  readonly tableAlias = 'visit_campaign';

  /** Links every visit that has come since. */
  async initializeTable(): Promise<void> {
    const sql =
      'INSERT INTO visit_campaigns(visit_id, campaign_id) SELECT visit.id, target.campaign_id FROM visits AS visit ' +
      'JOIN campaign_targets AS target ON target.targetable_id = visit.account_id ' +
      'WHERE visit.id IS NOT NULL AND visit.deleted_at IS NULL EXCEPT SELECT visit_id, campaign_id FROM visit_campaigns';
    await write(this.databaseService, [{ sql }]);
    this.notifyUpdatedData([{}]);
  }

  /** The running campaigns of a visit. */
  getActiveCampaignsByVisit(visitId: number): Promise<VisitCampaign[]> {
    return this.findLocalP({ visit_id: visitId, 'status.id': CampaignStatus.ACTIVE, 'campaign.deleted_at': null }, [
      { table: 'campaigns', alias: 'campaign', property: 'id', joinProperty: 'campaign_id' },
      { table: 'std_list_items', alias: 'status', property: 'id', joinProperty: 'campaign.status_id' },
    ]);
  }
}
