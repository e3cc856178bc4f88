import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { AppName, AppStateService } from '../../core/app-state.service';
import { DateTimeHelper } from '../../core/date-time-helper';
import { UtilityService } from '../../core/utility.service';
import { columnValues, write, type Statement } from '../../database/connection';
import type { User } from '../../database/entities/users/user';
import { CalendarEvent } from '../../database/entities/visits/calendar-event';
import { Visit, VisitStatus } from '../../database/entities/visits/visit';
import { insertTogether, type RecordsByTable } from '../../database/save-records';
import { tableInfo } from '../../database/table-info';
import type { HttpFailure } from '../../platform/native-http';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { NAME_OF_ACCOUNT } from '../../sync/model-sending';
import type { Overruled } from '../../sync/merge-unsent';
import { isRefusal, LEFT_OUT, unreadable, type RemoteRow } from '../../sync/remote-api.service';
import { and, or, rule, type RemoteQuery } from '../../sync/remote-query';
import type { Companion, PushResult, RemoteRows } from '../../sync/row-push';
import type { RowSource } from '../../sync/row-source';
import { storeRows } from '../../sync/store-rows';
import { partsUnsent, removalOfOrphans, removalOfWhole, wholeUnsent } from '../record-parts';
import { listIn } from '../system/text-list';
import { visitsSince } from './visit-periods';
import { ACCOUNT, CAMPAIGN, LIVE_EVENT, PROJECT, STATUS } from './visit-joins';
import { NEW_VISIT_ROWS, VISIT_ROWS } from './visit-source';
import { mendEnd, recordsOf, saveWholeVisits, visitOrTimeUnsent, type NewVisit, type WholeVisit } from './whole-visits';

const UPSERT = 'mobile-app/visits/upsert';
const EVENTS = 'calendar-events';

const INCLUDES_OF_NEW = 'calendarEvent,attendees.attendable,primaryCampaign,surveys.questions,account.campaigns';

/** What the back end fills in of the time of a visit. */
export const EVENT_ID_FIELDS = ['id', 'eventable_id', 'original_start', 'original_end'];

/** Which surveys a visit can still answer, by campaign. */
export interface AvailableCampaignSurveys {
  campaign_id: number;
  campaign_name: string;
  surveys: { survey_id: number; survey_title: string; is_available: boolean }[];
}

/** Visits, each with its time: one calendar event, which points back at it and travels with it. */
@Injectable({ providedIn: 'root' })
export class VisitService extends BaseRemoteModelService<Visit> {
  private readonly appState = inject(AppStateService);
  private readonly utility = inject(UtilityService);

  readonly modelType = Visit;
  readonly tableAlias = 'visit';
  readonly modelApiPath = 'visits';
  readonly modelStorageKey: string = 'visits';
  override readonly apiIncludes = ['calendarEvent', 'primaryCampaign', 'distributionSurveys', 'pricingSurveys'];
  override readonly idFields = ['id', 'visit_plan_id'];
  override readonly limit: number = 500;

  /** Which visits `t` leave with the synchronisation of this service: those outside any plan. */
  protected readonly sentByThis: string = "ifnull(t.visit_plan_uuid, '') = ''";

  /** All visits of the last months at each run, since one whose time moved does not count as changed itself. */
  protected override async window(_since: string, user: User): Promise<RemoteQuery> {
    const since = visitsSince(DateTimeHelper.utcSqlDateTimeString());
    return and(
      rule('calendarEvent.start', 'greater_or_equal', since, 'date'),
      rule('owner_id', 'in', [user.id, ...(await this.reportsOf(user))]),
    );
  }

  protected override source(): RowSource {
    return VISIT_ROWS;
  }

  protected override hasChanges(): string {
    return wholeUnsent('visits', 't');
  }

  /**
   * Changes of the visit or its time keep it here. Those of who takes part do not: in a visit that is gone they mean
   * nothing.
   */
  protected override outlives(): string {
    return visitOrTimeUnsent('t');
  }

  protected override nameHere(): string {
    return `ifnull(${NAME_OF_ACCOUNT}, (SELECT subject FROM calendar_events WHERE eventable_uuid = t.uuid))`;
  }

  protected override companion(): Companion {
    const url = this.api.url(EVENTS);
    return {
      table: tableInfo(CalendarEvent.table),
      idFields: EVENT_ID_FIELDS,
      column: 'eventable_uuid',
      member: 'calendar_event',
      exists: (event) => this.api.exists(url, event['uuid'] as string),
    };
  }

  protected override remoteRows(): RemoteRows {
    const alone = super.remoteRows();
    const apart = async ({ calendar_event: event, ...visit }: RemoteRow) => {
      const { uuid } = event as { uuid: string };
      const calendar_event = await this.api.update(this.api.url(EVENTS), uuid, event as RemoteRow);
      return { ...(await alone.update(visit)), calendar_event };
    };
    const update = async (row: RemoteRow) => {
      const event = row['calendar_event'] as RemoteRow | undefined;
      if (!event) return alone.update(row);
      // Both together have to be whole.
      if (LEFT_OUT in row || LEFT_OUT in event) return apart(row);
      return this.upsert(row).catch((error: HttpFailure) => {
        // Where the back end fails at both together, they would wait for good.
        if (error.status !== 500 || isRefusal(error)) throw error;
        return apart(row);
      });
    };
    return { ...alone, update };
  }

  protected override toRemote(row: RemoteRow): RemoteRow {
    return { ...row, activity_type_ids: listIn(row['activity_type_ids']) };
  }

  override async unsentUuids(): Promise<string[]> {
    const sql = `SELECT uuid FROM visits AS t WHERE ${this.sentByThis} AND ${this.hasChanges()}`;
    return columnValues<string>(this.databaseService, { sql });
  }

  override async push(uuid: string): Promise<PushResult> {
    await mendEnd(this.databaseService, 'eventable_uuid', uuid);
    return super.push(uuid);
  }

  override async synchronizeOneWayP(): Promise<void> {
    await super.synchronizeOneWayP();
    await this.removeGoneDrafts();
  }

  /**
   * Removes the drafts that another device has taken out of their plan since they were read, of one plan or of all that
   * go on. Loading a template again replaces them, too. Else they would stay beside the others, be counted and submitted,
   * and a manager would decide about them.
   */
  async removeGoneDrafts(planUuid: string | null = null): Promise<void> {
    const drafts = await this.databaseService.rows({
      sql:
        'SELECT visit.id, plan.id FROM visits AS visit JOIN visit_plans AS plan ON plan.uuid = visit.visit_plan_uuid ' +
        `WHERE visit.status_id = ${VisitStatus.DRAFT} AND visit.id IS NOT NULL AND plan.id IS NOT NULL ` +
        'AND visit.deleted_at IS NULL AND iif(?1 IS NULL, plan.end_date >= ?2, plan.uuid = ?1)',
      values: [planUuid, DateTimeHelper.localSqlDateString()],
    });
    const query = and(rule('visit_plan_id', 'in', [...new Set(drafts.map(([, plan]) => plan))]));
    const there = drafts.length
      ? await this.findRemoteP({ query, fields: ['id'], appends: ['false'], limit: 1000 })
      : [];
    const ids = new Set(there.map(({ id }) => Number(id)));
    await this.removeGone(drafts.flatMap(([id]) => (ids.has(id as number) ? [] : (id as number))));
  }

  /**
   * Saves new or changed visits with their times and who takes part, all or nothing. So is what is given `beside` them,
   * such as their plan: of that the caller tells the screens.
   */
  async saveWholeVisits(visits: NewVisit[], beside?: RecordsByTable): Promise<WholeVisit[]> {
    const saved = await saveWholeVisits(this.databaseService, visits, beside);
    this.notifyOf(saved.map(({ visit }) => visit.uuid));
    return saved;
  }

  /** Saves new visits in the place of others, all or nothing. Both may be thousands: only their table is told. */
  async replaceVisits(replaced: string[], visits: NewVisit[]): Promise<void> {
    await insertTogether(this.databaseService, recordsOf(visits), this.deletion(replaced));
    this.notifyOf([]);
  }

  /**
   * Creates a visit on the back end first, which fills in what follows from its account and campaign. One that was sent
   * before without an answer may be there, also under another uuid.
   */
  async createRemoteVisit(record: RemoteRow, wasSent = false): Promise<Visit> {
    const url = this.api.url(this.modelApiPath, 'upsert');
    const known = wasSent ? await this.findSent(record) : undefined;
    const created = await this.api.insert(url, { ...record, ...known }, INCLUDES_OF_NEW);
    const uuid = created['uuid'] as string;
    await storeRows(this.databaseService, NEW_VISIT_ROWS, [created]);
    void this.logger.info(`Visit remote and local created: ${uuid}`);
    this.notifyOf([uuid]);
    return (await this.findOneLocalP({ uuid }))!;
  }

  private async findSent({ uuid, owner_id, account_id, start }: RemoteRow): Promise<RemoteRow | undefined> {
    const same = and(
      rule('owner_id', 'equal', owner_id),
      rule('account_id', 'equal', account_id),
      rule('calendarEvent.start', 'equal', start, 'date'),
    );
    const found = await this.api.search(this.getEndpointUrl(), or(rule('uuid', 'equal', uuid, 'string'), same));
    const sent = found.find((visit) => visit['uuid'] === uuid) ?? found[0];
    return sent && { id: sent['id'], uuid: sent['uuid'] };
  }

  /** The visit, deleted or not. */
  findOneByUuid(uuid: string): Promise<Visit | null> {
    return this.findOneLocalP({ uuid }, [ACCOUNT, PROJECT, LIVE_EVENT, CAMPAIGN, STATUS]);
  }

  /** The surveys that the back end offers for the visit. */
  findSurveysByVisit({ uuid }: { uuid: string }): Promise<AvailableCampaignSurveys[]> {
    const url = this.api.url(this.modelApiPath, 'available-surveys', uuid);
    return this.api.listOrSilence<AvailableCampaignSurveys>(url, { 'no-owner': '' });
  }

  /**
   * A visit that was never sent is removed with its time and attendees. One that is only marked as deleted keeps them
   * until its deletion was sent, since the back end may give it back.
   */
  override async deleteP(models: Visit | Visit[] | null | undefined): Promise<void> {
    const uuids = [models ?? []].flat().map(({ uuid }) => uuid);
    if (!uuids.length) return;
    await write(this.databaseService, this.deletion(uuids));
    this.notifyOf(uuids);
  }

  private deletion(uuids: string[]): Statement[] {
    return [...this.getRepository().deletion(uuids), ...removalOfOrphans('visits', uuids)];
  }

  /** Times and attendees go with their visit. */
  protected override async removeHere(uuids: string[]): Promise<void> {
    await write(this.databaseService, removalOfWhole('visits', uuids));
    this.notifyOf(uuids);
  }

  /** Whoever checked in, or out, on a copy that did not know that the visit had been carried out hears of it. */
  protected override gaveWay(overruled: Overruled[]): void {
    super.gaveWay(overruled);
    // Only the app itself makes planned visits of drafts: its user has done nothing.
    const isOfUser = ({ table, step }: Overruled) =>
      table === 'visits' && step && !step['checked_out_automatically'] && step['status_id'] !== VisitStatus.PLANNED;
    for (const { uuid } of overruled.filter(isOfUser)) void this.tellCarriedOut(uuid);
  }

  private async tellCarriedOut(uuid: string): Promise<void> {
    const sql = `SELECT ${this.nameHere()} FROM visits AS t WHERE uuid = ?`;
    const [name] = await columnValues<string | null>(this.databaseService, { sql, values: [uuid] });
    const parameters = { name: name ?? '' };
    this.utility.presentI18nToast({ key: 'lateChanges.carriedOut.visits', color: 'warning', stays: true, parameters });
  }

  /**
   * Whether the only change of the visit is that of `VisitRepairs`, by its time: an edit of a user
   * is later, or does no harm here.
   */
  private async isRepaired(uuid: string): Promise<boolean> {
    const sql =
      'SELECT uuid FROM visits AS t WHERE uuid = ? AND id IS NOT NULL AND deleted_at IS NULL ' +
      `AND visit_plan_id IS NOT NULL AND status_id IN (${VisitStatus.DRAFT}, ${VisitStatus.PLANNED}) ` +
      `AND updated_at = datetime(synced_at, '+1 second') AND NOT ${partsUnsent('visits', 't')}`;
    return (await columnValues(this.databaseService, { sql, values: [uuid] })).length > 0;
  }

  /** Says nothing where the lost change was a repair by the app: no user misses it. */
  protected override async tellLoss(uuid: string): Promise<void> {
    if (!(await this.isRepaired(uuid))) await super.tellLoss(uuid);
  }

  private notifyOf(uuids: string[]): void {
    this.viewUpdateService.wrote({ visits: uuids, calendar_events: [], attendees: [] });
  }

  private async upsert(row: RemoteRow): Promise<RemoteRow> {
    const url = this.api.url(UPSERT);
    const answer = await this.api.insert(url, this.toRemote(row));
    // An answer without content says that the visit and its time were stored.
    if (!answer['uuid']) return { calendar_event: {} };
    const event = (answer['calendarEvent'] as { data?: RemoteRow } | undefined)?.data;
    const isOurs = answer['uuid'] === row['uuid'] && event?.['uuid'] === (row['calendar_event'] as RemoteRow)['uuid'];
    if (!isOurs) throw unreadable(url);
    return { ...answer, calendar_event: event };
  }

  /** In "Quorvane" managers see the visits of those who report to them. */
  private async reportsOf({ id }: User): Promise<number[]> {
    if ((await firstValueFrom(this.appState.appInfo$)).name !== AppName.QVN) return [];
    const sql = 'SELECT id FROM users WHERE manager_id = ? AND id IS NOT NULL AND deleted_at IS NULL';
    return columnValues<number>(this.databaseService, { sql, values: [id] });
  }
}
