/*
 * Collects the campaigns to show at a visit to an account, each with its documents. The campaigns
 * are read first and filtered in memory; one query then fetches the attachments for all that are
 * left, and these are dealt out by the uuid of the campaign.
 */
import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { CampaignStatus, CampaignType } from '../../../../database/entities/campaigns/campaign';
import type { Attachment } from '../../../../database/entities/system/attachment';
import { NOT_DELETED } from '../../../../database/where-query';
import { CampaignService, type TargetWithCampaign } from '../../../../services/campaigns/campaign.service';
import { listIn } from '../../../../services/system/text-list';
import { AttachmentService } from '../../../../sync/attachments/attachment.service';

export type CampaignWithDocuments = TargetWithCampaign & { documents: Attachment[] };

/** What the campaigns of an account have to say at a visit. */
@Injectable({ providedIn: 'root' })
export class AccountCampaignsService {
  private readonly attachments = inject(AttachmentService);
  private readonly campaigns = inject(CampaignService);

  /** Those that run today, by name. Stock counts and promotions stand elsewhere. */
  async read(accountId: number): Promise<CampaignWithDocuments[]> {
    // Taken once, so that all campaigns are measured against the same day, even around midnight.
    const today = DateTimeHelper.localSqlDateString();
    const shown = (await this.campaigns.getCampaignsByAccountId(accountId)).filter(
      (campaign) =>
        campaign.campaign_status_id === CampaignStatus.ACTIVE &&
        campaign.campaign_type_id !== CampaignType.SALES_PROMO &&
        !countsStock(campaign) &&
        runs(campaign, today),
    );
    const uuids = shown.map(({ campaign_uuid }) => campaign_uuid);
    const rules = [
      NOT_DELETED,
      { property: 'related_model_uuid', operator: 'in', value: uuids, type: 'string' as const },
    ];
    // With no campaign left the query is skipped, as there is no uuid to look for.
    const documents = uuids.length ? await this.attachments.findLocalWhereP({ condition: 'AND', rules }) : [];
    // Adds the documents to the campaign objects themselves, in the order in which they were read.
    // A campaign without documents gets an empty list, so readers can rely on `documents`.
    return shown.map((campaign) =>
      Object.assign(campaign, {
        documents: documents.filter((document) => document.related_model_uuid === campaign.campaign_uuid),
      }),
    );
  }
}

/**
 * A list that cannot be had (`null`) counts as empty, and the campaign is then shown here.
 */
const countsStock = ({ campaign_stock_history_products_ids_stringfied: products }: TargetWithCampaign) =>
  ((listIn(products) as unknown[] | null) ?? []).length > 0;

/** The first and the last day count whole; one that is not set does not limit. */
const runs = ({ campaign_start_date: start, campaign_end_date: end }: TargetWithCampaign, today: string) =>
  (!start || start.slice(0, 10) <= today) && (!end || end.slice(0, 10) >= today);
