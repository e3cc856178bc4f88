import { inject, Injectable } from '@angular/core';
import { SurveyAnswerService } from '../services/surveys/survey-answer.service';
import { SurveyResponseService } from '../services/surveys/survey-response.service';
import type { PushResult } from '../sync/row-push';
import type { RecordSender } from './record-sender';

/** Sends a response to a survey, then those of its answers that have changes. */
@Injectable({ providedIn: 'root' })
export class SurveyResponseCascade implements RecordSender {
  private readonly answers = inject(SurveyAnswerService);
  private readonly responses = inject(SurveyResponseService);

  unsentUuids(): Promise<string[]> {
    return this.responses.unsentUuids();
  }

  async push(uuid: string): Promise<PushResult> {
    const result = await this.responses.push(uuid);
    if (result === 'removed') return result;
    for (const answer of await this.answers.unsentUuids(uuid)) await this.answers.push(answer);
    return result;
  }
}

/** Sends one answer. The back end must have its response first. */
@Injectable({ providedIn: 'root' })
export class SurveyAnswerCascade implements RecordSender {
  private readonly answers = inject(SurveyAnswerService);
  private readonly responses = inject(SurveyResponseService);

  unsentUuids(): Promise<string[]> {
    return this.answers.unsentUuids();
  }

  async push(uuid: string): Promise<PushResult> {
    const answer = await this.answers.findOneLocalP({ uuid });
    if (answer?.survey_response_uuid) await this.responses.push(answer.survey_response_uuid);
    return this.answers.push(uuid);
  }
}
