/*
 * Offers a single choice among the active sales promotions of one account in the shared list
 * modal. The paged list builds its conditions from the inputs and the current day, and the search
 * looks at the name. The list modal hands back a list, of which the first entry, or undefined when
 * there is none, closes this modal.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { CampaignStatus, CampaignType, type Campaign } from '../../database/entities/campaigns/campaign';
import { NOT_DELETED } from '../../database/where-query';
import { runsOn } from '../../services/campaigns/campaign-days';
import { CampaignService } from '../../services/campaigns/campaign.service';
import { nameColumn } from '../lists/list-column';
import { pagedList } from '../lists/paged-list';
import { selectOne } from '../lists/selection';
import { ListModalComponent } from '../pickers/list-modal.component';
import { closeOwnModal } from '../pickers/own-modal';

/** The sales promotions that run today and aim at an account. */
@Component({
  selector: 'app-sales-promo-selector',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="orderDetail.salesPromo.selectorPopUp.label"
    searchHint="orderDetail.salesPromo.selectorPopUp.search"
    empty="orderDetail.salesPromo.selectorPopUp.noPromosFound"
    needsChoice
    [list]="list"
    [columns]="columns"
    [selection]="selection"
    (closed)="close($event?.[0])"
  />`,
})
export class SalesPromoSelectorModal {
  readonly accountId = input.required<number>();
  /** Ids of campaigns that are not offered again. */
  readonly filterOut = input<number[]>([]);
  /**
   * Closes with one campaign, unlike the filter modals, which close with a list; the template
   * takes the first entry for that reason.
   */
  readonly close = closeOwnModal<Campaign>();

  protected readonly selection = selectOne<Campaign>();
  protected readonly columns = nameColumn<Campaign>(({ name }) => name);
  protected readonly list = pagedList({
    service: inject(CampaignService),
    // A function, because a required input throws when it is read while fields are initialised.
    // The account ids are stored as text with a star on both sides of each, so for account 12 the
    // pattern `%*12*%` finds `["*12*","*345*"]` but not `["*112*"]`; without the stars it would
    // find both. The day is the local one of the device.
    where: () => ({
      condition: 'AND',
      rules: [
        NOT_DELETED,
        { property: 'type_id', operator: '=', value: CampaignType.SALES_PROMO },
        { property: 'status_id', operator: '=', value: CampaignStatus.ACTIVE },
        { property: 'accounts_ids_stringfied', operator: 'like', value: `%*${this.accountId()}*%` },
        { property: 'id', operator: 'not in', value: this.filterOut() },
        ...runsOn(DateTimeHelper.localSqlDateString()),
      ],
      orderBy: { sort: 'name' },
    }),
    searchColumns: ['name'],
  });
}
