import { inject, Injectable } from '@angular/core';
import { clock } from '../core/clock';
import { KeyValueStore } from '../platform/key-value-store';
import { StoreSurveyAnswerAttachmentService } from '../services/surveys/store-survey-answer-attachment.service';
import { StoreSurveyService } from '../services/surveys/store-survey.service';

/** Brings what a representative recorded during a visit to a manager who asked for it. */
@Injectable({ providedIn: 'root' })
export class SalesRepDataService {
  private readonly photos = inject(StoreSurveyAnswerAttachmentService);
  private readonly storage = inject(KeyValueStore);
  private readonly surveys = inject(StoreSurveyService);

  async requestVisitSalesRepData({ visitId }: { visitId: number }): Promise<void> {
    const key = `${visitId}.sales-rep-data`;
    try {
      await this.surveys.syncOneWayStoreSurveyData(visitId);
      await this.photos.syncOneWayRemoteDataByVisit(visitId);
      await this.storage.set(key, new Date(clock.now()).toISOString());
    } finally {
      // The screen shows the request as running while this key is there.
      await this.storage.remove(`${key}.request`);
    }
  }
}
