import { Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { DistributionSurvey } from '../../database/entities/visits/distribution-survey';

/** Which products a store had in stock. They come with their visits. */
@Injectable({ providedIn: 'root' })
export class DistributionSurveyService extends BaseLocalModelService<DistributionSurvey> {
  readonly modelType = DistributionSurvey;
  readonly tableAlias = 'distribution_survey';
}
