import { computed, inject, signal, type Signal } from '@angular/core';
import { LoggerService } from '../../../../core/logger.service';
import { SurveyResponseService } from '../../../../services/surveys/survey-response.service';
import { VisitService, type AvailableCampaignSurveys } from '../../../../services/visits/visit.service';
import { liveRead } from '../../../../shared/lists/live-read';

export interface OfferedSurvey {
  id: number;
  title: string;
  /** 0 for a survey of no campaign, as its response has it. */
  campaignId: number;
  campaignName: string;
  /** It can still be answered. */
  isAvailable: boolean;
}

export interface VisitSurveys {
  /** Nothing until the back end was asked. */
  readonly offered: Signal<OfferedSurvey[] | undefined>;
  /** Only the back end knows what it offers. Without an answer the list stays as it is, at first empty. */
  ask(): Promise<void>;
}

const entriesOf = (groups: AvailableCampaignSurveys[]): OfferedSurvey[] =>
  groups.flatMap(({ campaign_id, campaign_name, surveys }) =>
    surveys.map(({ survey_id, survey_title, is_available }) => ({
      id: survey_id,
      title: survey_title,
      campaignId: campaign_id || 0,
      campaignName: campaign_name,
      isAvailable: is_available,
    })),
  );

const keyOf = (survey: number | null, campaign: number | null) => `${survey} ${campaign || 0}`;

/** The surveys of a visit. Those completed on this device are done at once. Call it where a field is declared. */
export function visitSurveys(visit: () => { uuid: string; id?: number | null }): VisitSurveys {
  const logger = inject(LoggerService);
  const responses = inject(SurveyResponseService);
  const visits = inject(VisitService);
  const offers = signal<OfferedSurvey[] | undefined>(undefined);

  const completed = liveRead({
    read: async () => {
      const respondable_id = visit().id;
      if (!respondable_id) return new Set<string>();
      const complete = await responses.findLocalP({ respondable_id, complete: 1, deleted_at: null });
      return new Set(complete.map(({ survey_id, campaign_id }) => keyOf(survey_id, campaign_id)));
    },
    tables: ['survey_responses'],
  });

  return {
    offered: computed(() =>
      offers()?.map((survey) => ({
        ...survey,
        isAvailable: survey.isAvailable && !completed.value()?.has(keyOf(survey.id, survey.campaignId)),
      })),
    ),
    ask: async () => {
      const { uuid, id } = visit();
      try {
        offers.set(id ? entriesOf(await visits.findSurveysByVisit({ uuid })) : []);
      } catch (error) {
        void logger.info('The surveys of a visit could not be read.', {
          section: 'visit-surveys',
          error: String(error),
        });
        offers.update((before) => before ?? []);
      }
    },
  };
}
