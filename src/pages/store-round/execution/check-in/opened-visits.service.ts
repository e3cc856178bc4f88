import { inject, Injectable } from '@angular/core';
import type { Survey } from '../../../../database/entities/surveys/survey';
import { type Attachment, AttachmentType } from '../../../../database/entities/system/attachment';
import type { Visit } from '../../../../database/entities/visits/visit';
import { AccountStoreService } from '../../../../services/accounts/account-store.service';
import { type Store, STORE_DETAIL_RELATIONS } from '../../../../services/accounts/stores';
import { SurveyResponseService } from '../../../../services/surveys/survey-response.service';
import { StoreVisitService } from '../../../../services/visits/store-visit.service';
import { OWNER } from '../../../../services/visits/visit-joins';
import { PhotosService } from '../../../../shared/pictures/photos.service';

/** A visit to a store with all that is done in it. */
export interface OpenedVisit {
  visit: Visit & { owner_fullname?: string | null };
  store: Store;
  photo?: Attachment;
  /** None where the type of the store has no survey. */
  survey: Survey | null;
  isSurveyComplete: boolean;
}

export const VISIT_TABLES = [
  'visits',
  'accounts',
  'addresses',
  'contacts',
  'attachments',
  'surveys',
  'survey_responses',
];

@Injectable({ providedIn: 'root' })
export class OpenedVisitsService {
  private readonly photos = inject(PhotosService);
  private readonly responses = inject(SurveyResponseService);
  private readonly stores = inject(AccountStoreService);
  private readonly visits = inject(StoreVisitService);

  /** Null where the visit or its store is not on the device. */
  async read(uuid: string): Promise<OpenedVisit | null> {
    const visit = await this.visits.findOneLocalP({ uuid, deleted_at: null }, [OWNER]);
    const store =
      visit?.account_id && (await this.stores.findOneLocalP({ id: visit.account_id }, STORE_DETAIL_RELATIONS));
    if (!visit || !store) return null;
    const [[photo], survey] = await Promise.all([
      this.photos.of({ related_model_uuid: uuid, type_id: AttachmentType.PHOTO }),
      this.stores.getSurveyByAccount(store, visit.id),
    ]);
    // A visit that the back end does not know yet has no response.
    const response = survey?.id && visit.id ? await this.responses.getSurveyResponse(survey.id, visit.id) : null;
    return { visit, store, photo, survey, isSurveyComplete: response?.complete === 1 };
  }
}
