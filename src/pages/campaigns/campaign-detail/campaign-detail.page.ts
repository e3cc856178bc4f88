import { ChangeDetectionStrategy, Component, computed, effect, inject, input, untracked } from '@angular/core';
import { Router } from '@angular/router';
import type { Campaign } from '../../../database/entities/campaigns/campaign';
import type { Survey } from '../../../database/entities/surveys/survey';
import { CampaignSurveyService } from '../../../services/campaigns/campaign-survey.service';
import { CampaignService } from '../../../services/campaigns/campaign.service';
import { campaignFields } from '../../../shared/campaigns/campaign-fields';
import { nameColumn } from '../../../shared/lists/list-column';
import { RelatedListComponent, type RelatedList } from '../../../shared/lists/related-list.component';
import { addressedRecord } from '../../../shared/pages/record-address';
import { RecordCardsComponent } from '../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../shared/pages/record-editor';
import { RecordPageComponent } from '../../../shared/pages/record-page.component';
import { surveyAddress } from '../../../shared/surveys/survey-address';

/** A campaign with its surveys, which only a visit can answer. */
@Component({
  selector: 'page-campaign-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [RecordCardsComponent, RecordPageComponent, RelatedListComponent],
  template: `<app-record-page title="campaigns.detail" [editor]="editor" [name]="editor.record()?.name">
    <app-record-cards [editor]="editor" [cards]="cards" />
    @for (campaign of shown(); track campaign.uuid) {
      <app-related-list [list]="surveys()" [owner]="campaign" />
    }
  </app-record-page>`,
})
export class CampaignDetailPage {
  private readonly campaignSurveys = inject(CampaignSurveyService);
  private readonly router = inject(Router);

  /** The record to show, as the address names it. */
  readonly campaign = input<string>();
  /** The back end's id of the visit from which the campaign was opened. */
  readonly visitId = input<string>();

  protected readonly editor = recordEditor({ service: inject(CampaignService), readonly: () => true });
  protected readonly cards = [{ fields: campaignFields<Campaign>() }];
  protected readonly shown = computed(() => [this.editor.record() ?? []].flat());

  protected readonly surveys = computed((): RelatedList<Campaign, Survey> => {
    const visitId = Number(this.visitId());
    return {
      title: 'surveys.label',
      empty: 'surveys.message.noSurveys',
      columns: nameColumn(({ title }) => title),
      service: this.campaignSurveys,
      tables: ['surveys'],
      read: async ({ id }) => (id === null ? [] : this.campaignSurveys.getSurveysByCampaignId(id)),
      open: visitId ? ({ uuid }) => this.router.navigate(surveyAddress(uuid, visitId)) : undefined,
    };
  });

  constructor() {
    effect(() => {
      const { uuid } = addressedRecord(this.campaign());
      untracked(() => void this.editor.load(uuid));
    });
  }
}
