import { inject } from '@angular/core';
import { Router } from '@angular/router';
import type { Visit } from '../../../database/entities/visits/visit';
import type { VisitSurvey } from '../../../database/entities/visits/visit-survey';
import { VisitSurveyService } from '../../../services/visits/visit-survey.service';
import { nameColumn } from '../../../shared/lists/list-column';
import type { RelatedList } from '../../../shared/lists/related-list.component';
import { surveyAddress } from '../../../shared/surveys/survey-address';

/** The surveys that a visit answers. */
export function surveyList(): RelatedList<Pick<Visit, 'id'>, VisitSurvey> {
  const router = inject(Router);
  const service = inject(VisitSurveyService);

  return {
    title: 'surveys.label',
    empty: 'surveys.message.noSurveys',
    columns: nameColumn(({ survey_title }) => survey_title),
    service,
    tables: ['surveys'],
    read: async ({ id }) => (id === null ? [] : service.getSurveysByVisit(id)),
    open: ({ survey_uuid, visit_id }) => router.navigate(surveyAddress(survey_uuid!, visit_id!)),
  };
}
