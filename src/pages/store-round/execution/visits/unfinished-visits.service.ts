import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { columnValues } from '../../../../database/connection';
import { DatabaseService } from '../../../../database/database.service';
import { AttachmentType } from '../../../../database/entities/system/attachment';
import type { Visit } from '../../../../database/entities/visits/visit';
import { modelType } from '../../../../services/system/model-type';
import { StoreVisitService } from '../../../../services/visits/store-visit.service';
import { LIVE_EVENT, MAIN_ADDRESS, MAIN_CONTACT, VISITED_ACCOUNT } from '../../../../services/visits/visit-joins';
import { addDays } from '../../../../shared/ui/week-days';

/** Planned visits stand at noon of their day, in no zone. */
const UNFINISHED =
  'SELECT visit.uuid FROM visits AS visit ' +
  'JOIN calendar_events AS event ON event.eventable_uuid = visit.uuid AND event.deleted_at IS NULL ' +
  `JOIN accounts AS account ON account.id = visit.account_id AND (${VISITED_ACCOUNT.onExtraQuery}) ` +
  "WHERE visit.deleted_at IS NULL AND ifnull(visit.visit_plan_uuid, '') <> '' " +
  "AND event.start BETWEEN ?1 || ' 12:00:00' AND ?2 || ' 12:00:00' " +
  "AND ifnull(visit.checkout_datetime, '0000-00-00 00:00:00') = '0000-00-00 00:00:00' " +
  'AND EXISTS (SELECT 1 FROM attachments WHERE related_model_uuid = visit.uuid AND type_id = ?3 AND deleted_at IS NULL) ' +
  'AND EXISTS (SELECT 1 FROM survey_responses AS response JOIN surveys AS survey ON survey.id = response.survey_id ' +
  'WHERE response.respondable_id = visit.id AND response.respondable_type = ?4 AND response.complete = 1 ' +
  'AND response.deleted_at IS NULL AND EXISTS (SELECT 1 FROM json_each(' +
  "iif(json_valid(survey.sfa_store_types_ids), survey.sfa_store_types_ids, '[]')) " +
  'WHERE CAST(value AS integer) = account.store_type_id))';

/** Finds the visits of the last week that have their photo and their survey, but were never checked out. */
@Injectable({ providedIn: 'root' })
export class UnfinishedVisitsService {
  private readonly database = inject(DatabaseService);
  private readonly visits = inject(StoreVisitService);

  async find(): Promise<Visit[]> {
    const today = DateTimeHelper.localSqlDateString();
    const uuids = await columnValues<string>(this.database, {
      sql: UNFINISHED,
      values: [addDays(today, -7), today, AttachmentType.PHOTO, modelType('Visit')],
    });
    return this.visits.findLocalWhereP(
      {
        condition: 'AND',
        rules: [{ property: 'uuid', operator: 'in', type: 'string', value: uuids }],
        groupBy: 'uuid',
        orderBy: { sort: 'calendar_event.start' },
      },
      [LIVE_EVENT, VISITED_ACCOUNT, MAIN_CONTACT, MAIN_ADDRESS],
    );
  }
}
