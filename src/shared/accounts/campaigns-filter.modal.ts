/*
 * Lets the user tick campaigns by name in the shared list modal and closes with what that modal
 * emits. The campaigns already chosen come in as an input and feed the selection, while the rows
 * and columns come from the campaign service.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { Campaign } from '../../database/entities/campaigns/campaign';
import { CampaignService } from '../../services/campaigns/campaign.service';
import { selectMany } from '../lists/selection';
import { ListModalComponent } from '../pickers/list-modal.component';
import { namesOf } from '../pickers/names-of';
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
    [list]="names.list"
    [columns]="names.columns"
    [selection]="selection"
    (closed)="close($event)"
  />`,
})
export class CampaignsFilterModal {
  readonly chosen = input<Campaign[]>([]);
  readonly close = closeOwnModal<Campaign[]>();

  /**
   * Takes the input signal itself, not its value: while fields are initialised no caller's value
   * is bound yet, and a read here would give the default empty list.
   */
  protected readonly selection = selectMany(this.chosen);
  protected readonly names = namesOf(inject(CampaignService));
}
