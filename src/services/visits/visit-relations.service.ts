import { Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { Account } from '../../database/entities/accounts/account';
import { CampaignStatus } from '../../database/entities/campaigns/campaign';
import { Product } from '../../database/entities/products/product';
import { VisitCampaign } from '../../database/entities/visits/visit-campaign';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';

/** The accounts that are visited, also those that the user does not work with otherwise. They are only read. */
@Injectable({ providedIn: 'root' })
export class VisitAccountService extends BaseRemoteModelService<Account> {
  readonly modelType = Account;
  readonly tableAlias = 'account';
  readonly modelApiPath = 'accounts';
  readonly modelStorageKey = 'visit-accounts';

  protected override parents(): ParentRows {
    return {
      field: 'id',
      type: 'string',
      ids: 'SELECT DISTINCT account_id AS id FROM visits WHERE account_id IS NOT NULL AND deleted_at IS NULL',
    };
  }
}

/** The products that surveys in stores ask for. They are only read. */
@Injectable({ providedIn: 'root' })
export class VisitInstoreProductsService extends BaseRemoteModelService<Product> {
  readonly modelType = Product;
  readonly tableAlias = 'product';
  readonly modelApiPath = 'products';
  readonly modelStorageKey = 'visit-instore-products';

  protected override parents(): ParentRows {
    const asked = (items: string) =>
      `SELECT product_id AS id FROM ${items} WHERE product_id IS NOT NULL AND deleted_at IS NULL`;
    return { field: 'id', ids: `${asked('distribution_survey_items')} UNION ${asked('pricing_survey_items')}` };
  }
}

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
    await this.databaseService.exclusive(() => this.databaseService.run([{ sql }]));
    this.notifyUpdatedData([{}]);
  }

  /** The running campaigns of a visit. */
  getActiveCampaignsByVisit(visitId: number): Promise<VisitCampaign[]> {
    return this.findLocalP({ visit_id: visitId, 'status.id': CampaignStatus.ACTIVE }, [
      { table: 'campaigns', alias: 'campaign', property: 'id', joinProperty: 'campaign_id' },
      { table: 'std_list_items', alias: 'status', property: 'id', joinProperty: 'campaign.status_id' },
    ]);
  }
}
