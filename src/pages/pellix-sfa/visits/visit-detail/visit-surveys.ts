import { computed, DestroyRef, effect, inject, signal, untracked, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter } from 'rxjs';
import { LoggerService } from '../../../../core/logger.service';
import { NetworkState } from '../../../../platform/network-state';
import { SurveyResponseService } from '../../../../services/surveys/survey-response.service';
import { VisitService, type AvailableCampaignSurveys } from '../../../../services/visits/visit.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { pageVisibility } from '../../../../shared/lists/page-visibility';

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
  /** Nothing until the back end has answered. */
  readonly offered: Signal<OfferedSurvey[] | undefined>;
  /** The back end was out of reach, or does not know the visit yet: what it offers is still to come. */
  readonly isMissing: Signal<boolean>;
  /** Only the back end knows what it offers. Without an answer the list stays as it is. */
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

/** Milliseconds until a call that failed with a network in reach is made again; each further pause is longer by them. */
const PAUSE = 10_000;

/**
 * The surveys of a visit, once it is read. They are asked for again when the back end first knows it, when the network
 * returns, when the page does, and as long as it is open until there was an answer. Those completed on this device are
 * done at once. Call it where a field is declared.
 */
export function visitSurveys(visit: () => { uuid: string; id?: number | null }): VisitSurveys {
  const logger = inject(LoggerService);
  const network = inject(NetworkState);
  const responses = inject(SurveyResponseService);
  const visits = inject(VisitService);
  const offers = signal<OfferedSurvey[] | undefined>(undefined);
  const isUnanswered = signal(false);
  let asked = 0;
  let answered = 0;
  let failures = 0;
  let again: ReturnType<typeof setTimeout> | undefined;
  let wasLeft = false;

  const completed = liveRead({
    read: async () => {
      const respondable_id = visit().id;
      if (!respondable_id) return new Set<string>();
      const complete = await responses.findLocalP({ respondable_id, complete: 1, deleted_at: null });
      return new Set(complete.map(({ survey_id, campaign_id }) => keyOf(survey_id, campaign_id)));
    },
    tables: ['survey_responses'],
  });

  async function ask(): Promise<void> {
    const { uuid, id } = visit();
    if (id === undefined) return;
    clearTimeout(again);
    const turn = ++asked;
    isUnanswered.set(!id);
    if (!id) return;
    try {
      const answer = await visits.findSurveysByVisit({ uuid });
      if (turn < answered) return;
      answered = turn;
      failures = 0;
      offers.set(entriesOf(answer));
    } catch (error) {
      void logger.info('The surveys of a visit could not be read.', { section: 'visit-surveys', error: String(error) });
      if (turn !== asked) return;
      isUnanswered.set(true);
      if (network.online && !wasLeft) again = setTimeout(() => void ask(), ++failures * PAUSE);
    }
  }

  const id = computed(() => visit().id);
  effect(() => {
    id();
    untracked(() => void ask());
  });
  network.changes$.pipe(filter(Boolean), takeUntilDestroyed()).subscribe(() => void ask());
  const rest = () => {
    wasLeft = true;
    clearTimeout(again);
  };
  inject(DestroyRef).onDestroy(rest);
  pageVisibility(() => {
    if (!wasLeft) return;
    wasLeft = false;
    void ask();
  }, rest);

  return {
    offered: computed(() =>
      offers()?.map((survey) => ({
        ...survey,
        isAvailable: survey.isAvailable && !completed.value()?.has(keyOf(survey.id, survey.campaignId)),
      })),
    ),
    isMissing: computed(() => !offers() && isUnanswered()),
    ask,
  };
}
