import { inject, Injectable } from '@angular/core';
import { SurveyAnswerService } from '../services/surveys/survey-answer.service';
import { SurveyResponseService } from '../services/surveys/survey-response.service';
import { PartFailures } from '../sync/part-failures';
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
    const failures = new PartFailures();
    const result = await failures.attempt(() => this.responses.push(uuid));
    if (result === 'removed') return result;
    await failures.attemptEach(await this.answers.unsentUuids(uuid), (answer) => this.answers.push(answer));
    failures.tell();
    return result!;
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
    const response = await this.responses.findOneLocalP({ uuid: answer?.survey_response_uuid ?? '' });
    const failures = new PartFailures();
    if (response) await failures.attempt(() => this.responses.push(response.uuid));
    if (!response?.id) failures.tell();
    const result = await failures.attempt(() => this.answers.push(uuid));
    failures.tell();
    return result!;
  }
}
