import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { Campaign } from '../../database/entities/campaigns/campaign';
import { NOT_DELETED } from '../../database/where-query';
import { CampaignService } from '../../services/campaigns/campaign.service';
import { nameColumn } from '../lists/list-column';
import { pagedList } from '../lists/paged-list';
import { selectMany } from '../lists/selection';
import { ListModalComponent } from '../pickers/list-modal.component';
import { closeOwnModal } from '../pickers/own-modal';

/** Chooses the campaigns whose accounts are shown. */
@Component({
  selector: 'app-campaigns-filter-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="advancedFilterTALU.selectCampaignPopup.label"
    searchHint="advancedFilterTALU.selectCampaignPopup.searchCampaign"
    empty="advancedFilterTALU.selectCampaignPopup.noCampaignsFound"
    confirm="advancedFilterTALU.selectCampaignPopup.confirm"
    [list]="list"
    [columns]="columns"
    [selection]="selection"
    (closed)="close($event)"
  />`,
})
export class CampaignsFilterModal {
  readonly chosen = input<Campaign[]>([]);
  readonly close = closeOwnModal<Campaign[]>();

  protected readonly columns = nameColumn<Campaign>(({ name }) => name);
  protected readonly selection = selectMany(this.chosen);
  protected readonly list = pagedList<Campaign>({
    service: inject(CampaignService),
    where: {
      condition: 'AND',
      rules: [NOT_DELETED],
      orderBy: { sort: 'name' },
    },
    searchColumns: ['name', 'id'],
  });
}
