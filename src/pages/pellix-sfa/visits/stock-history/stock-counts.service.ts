import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { CampaignStatus } from '../../../../database/entities/campaigns/campaign';
import { ProductStatus, type Product } from '../../../../database/entities/products/product';
import { joinById, NOT_DELETED, where } from '../../../../database/where-query';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { runsOn } from '../../../../services/campaigns/campaign-days';
import { CampaignTargetService } from '../../../../services/campaigns/campaign-target.service';
import type { TargetWithCampaign } from '../../../../services/campaigns/campaign.service';
import { VisitInstoreProductsService } from '../../../../services/products/visit-instore-products.service';
import { AccountStockHistoryService } from '../../../../services/visits/account-stock-history.service';
import { valueList } from '../../../../shared/pages/field-value';
import { validToday } from '../../../../sync/base-validity-model.service';

/** A count belongs to one visit and one day of the user. */
export interface CountPlace {
  accountId: number;
  campaignId: number;
  visitUuid: string;
}

export interface Count {
  stock_level: number;
  product_price: number;
}

/** A product with what was counted of it today, if anything was. */
export type CountedProduct = Product & { count?: Count & { uuid: string } };

/** What campaigns want to know about the shelf of an account: how much of a product is there, and at what price. */
@Injectable({ providedIn: 'root' })
export class StockCountsService {
  private readonly histories = inject(AccountStockHistoryService);
  private readonly products = inject(VisitInstoreProductsService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly targets = inject(CampaignTargetService);

  /** The running campaigns that ask for counts at an account. */
  async campaigns(accountId: number): Promise<TargetWithCampaign[]> {
    const ids = 'campaign.stock_history_products_ids_stringfied';
    const found = await this.targets.findLocalWhereP(
      {
        condition: 'AND',
        rules: [
          NOT_DELETED,
          where('targetable_id', '=', accountId),
          where('campaign.deleted_at', '=', null),
          where('campaign.status_id', '=', CampaignStatus.ACTIVE),
          ...['', '[]'].map((none) => where(ids, '!=', none)),
          ...runsOn(DateTimeHelper.localSqlDateString()),
        ],
        orderBy: { sort: 'campaign.name' },
      },
      joinById('campaigns', ['campaign']),
    );
    return found as TargetWithCampaign[];
  }

  /** Those of an old price list as well: they may still stand on the shelf. */
  async productsOf(campaign: TargetWithCampaign, place: CountPlace): Promise<CountedProduct[]> {
    const ids = valueList(campaign.campaign_stock_history_products_ids_stringfied).map(Number);
    const [products, counts] = await Promise.all([
      this.products.findLocalWhereP({
        condition: 'AND',
        rules: [where('status_id', '!=', ProductStatus.INACTIVE), validToday(), where('id', 'in', ids)],
        orderBy: { sort: 'name' },
      }),
      this.histories.findLocalP({ ...columnsOf(place), deleted_at: null }),
    ]);
    return products.map((product) => {
      const count = counts.find(({ product_id }) => product_id === product.id);
      if (!count) return product;
      const { uuid, stock_level, product_price } = count;
      return Object.assign(product, {
        count: { uuid, stock_level: stock_level ?? 0, product_price: product_price ?? 0 },
      });
    });
  }

  /** Stores the counts of these products, by their ids, and lets them leave. */
  async save(products: CountedProduct[], counts: Record<number, Count>, place: CountPlace): Promise<void> {
    const rows = products
      .filter(({ id }) => counts[id!])
      .map(({ id, name, count }) => ({
        ...(count && { uuid: count.uuid }),
        ...columnsOf(place),
        ...counts[id!],
        product_id: id,
        display_name: name,
      }));
    if (!rows.length) return;
    const saved = await this.histories.upsertLocalP(rows);
    await this.savedRecords.send(
      saved.map(({ uuid }) => ({ table: this.histories.getTableName(), uuid })),
      'at once',
    );
  }
}

const columnsOf = ({ accountId, campaignId, visitUuid }: CountPlace) => ({
  account_id: accountId,
  campaign_id: campaignId,
  visit_uuid: visitUuid,
  stock_date: DateTimeHelper.localSqlDateString(),
});
