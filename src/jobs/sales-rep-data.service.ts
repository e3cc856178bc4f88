import { inject, Injectable } from '@angular/core';
import { clock } from '../core/clock';
import { DateTimeHelper } from '../core/date-time-helper';
import { KeyValueStore } from '../platform/key-value-store';
import { StoreSurveyAnswerAttachmentService } from '../services/surveys/store-survey-answer-attachment.service';
import { StoreSurveyService } from '../services/surveys/store-survey.service';
import { AuthenticatedUserService } from '../session/authenticated-user.service';
import { JobQueueService } from '../sync/queue/job-queue.service';

const MESSAGES = 'visits.message.info.requestVisitSalesRepData';

/** Brings what a representative recorded during a visit to a manager who asked for it. Visits go by their ids. */
@Injectable({ providedIn: 'root' })
export class SalesRepDataService {
  private readonly jobQueue = inject(JobQueueService);
  private readonly photos = inject(StoreSurveyAnswerAttachmentService);
  private readonly storage = inject(KeyValueStore);
  private readonly surveys = inject(StoreSurveyService);
  private readonly users = inject(AuthenticatedUserService);

  /** Whether the data is here, was asked for, or neither. It is outdated when the visit went on since it came. */
  async stateOf(visitId: number, changedAt?: string | null): Promise<'here' | 'outdated' | 'asked' | 'missing'> {
    const key = await this.key(visitId);
    const [came, asked] = await Promise.all([this.storage.get(key), this.storage.get(`${key}.request`)]);
    if (!came) return asked ? 'asked' : 'missing';
    const isOld = DateTimeHelper.toSqlDateTimeString(Date.parse(String(came))) <= (changedAt ?? '');
    return isOld && !asked ? 'outdated' : 'here';
  }

  /** Ends once the job is stored. The user hears when the data is there. */
  async ask(visitId: number): Promise<void> {
    await this.storage.set(`${await this.key(visitId)}.request`, now());
    await this.jobQueue.dispatch({
      name: 'request_visit_sales_rep_data',
      event: 'requestVisitSalesRepData',
      eventParams: { visitId },
      finishMessage: {
        success: `${MESSAGES}.success`,
        error: `${MESSAGES}.error`,
        ends: [`${MESSAGES}.requested`, `${MESSAGES}.alreadyRequested`],
      },
      maxRetries: 1,
    });
  }

  async requestVisitSalesRepData({ visitId }: { visitId: number }): Promise<void> {
    const key = await this.key(visitId);
    try {
      await this.surveys.syncOneWayStoreSurveyData(visitId);
      await this.photos.syncOneWayRemoteDataByVisit(visitId);
      await this.storage.set(key, now());
    } finally {
      // The screen shows the request as running while this key is there.
      await this.storage.remove(`${key}.request`);
    }
  }

  /** The user's own: his database, which holds the data, goes with his keys. */
  private async key(visitId: number): Promise<string> {
    return `${(await this.users.getAuthenticatedUserP())?.username}.${visitId}.sales-rep-data`;
  }
}

const now = () => new Date(clock.now()).toISOString();
