import { inject, Injectable } from '@angular/core';
import type { Address } from '../../core/address';
import { AppStateService } from '../../core/app-state.service';
import { DateTimeHelper } from '../../core/date-time-helper';
import { dayjs } from '../../core/time-zone';
import { columnValues, write } from '../../database/connection';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import type { User } from '../../database/entities/users/user';
import { VisitPlan } from '../../database/entities/visits/visit-plan';
import { VisitStatus, type Visit } from '../../database/entities/visits/visit';
import type { ColumnValue } from '../../database/table-info';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import type { Read } from '../../sync/model-reading';
import { and, changedSince, chunks, MAX_ITEMS_PER_RULE, rule, type RemoteQuery } from '../../sync/remote-query';
import type { RemoteRow } from '../../sync/remote-api.service';
import { unsent } from '../../sync/row-markers';
import type { PushResult, RemoteRows } from '../../sync/row-push';
import type { RowSource } from '../../sync/row-source';
import { storeRows } from '../../sync/store-rows';
import { AccountService } from '../accounts/account.service';
import { closingStatuses, VISIT_PLAN, waitsForLateChanges } from '../approvals/approvables';
import { removal, removalOfWhole } from '../record-parts';
import { UserService } from '../users/user.service';
import { StoreCalendarEventService } from './store-calendar-event.service';
import { StoreVisitService } from './store-visit.service';
import { VisitAttendeeService } from './visit-attendee.service';
import { countEngagementVisits } from './visit-plan-figures';
import { VISIT_ROWS } from './visit-source';
import { VisitService } from './visit.service';
import { givingUpParts, hasUnsentDrafts } from './whole-visits';

/** What a user did and planned, as the back end counts it. */
export interface VisitDashboardFigures {
  user_id: number;
  number_visited_accounts_today: number;
  number_visited_accounts_month: number;
  number_completed_visits_today: number;
  number_completed_visits_month: number;
  number_completed_prospect_visits_month: number;
  number_unvisited_accounts: number;
  total_prospect_accounts: number;
  number_completed_visits_month_with_engagement_strategy: number;
  number_completed_visits_current_visit_plan: number;
  current_visit_plan: Partial<VisitPlan> | null;
}

/** The visits of a plan that count, also those at an account that has gone to a colleague since. */
const VISITS_OF_PLAN = 'FROM visits AS visit WHERE visit.deleted_at IS NULL AND visit.visit_plan_uuid = ?';
const ACCOUNTS_OF_OWNER = 'FROM accounts WHERE owner_id = ? AND deleted_at IS NULL';
const PROSPECTS = 'SELECT id FROM accounts WHERE is_prospect = 1 AND deleted_at IS NULL';

/** Plans that are open here, but whose drafts have become real visits. */
const LEFT_OPEN =
  `SELECT uuid FROM visit_plans AS t WHERE id IS NOT NULL AND deleted_at IS NULL AND approval_status_id = ${ApprovalStatus.OPEN} ` +
  `AND EXISTS (SELECT 1 FROM visits WHERE visit_plan_uuid = t.uuid AND deleted_at IS NULL AND status_id <> ${VisitStatus.DRAFT})`;

/** Plans of visits for a week, a month or another time, which a manager approves. */
@Injectable({ providedIn: 'root' })
export class VisitPlanService extends BaseRemoteModelService<VisitPlan> {
  private readonly accountService = inject(AccountService);
  private readonly appState = inject(AppStateService);
  private readonly attendeeService = inject(VisitAttendeeService);
  private readonly eventService = inject(StoreCalendarEventService);
  private readonly storeVisitService = inject(StoreVisitService);
  private readonly userService = inject(UserService);
  private readonly visitService = inject(VisitService);

  readonly modelType = VisitPlan;
  readonly tableAlias = 'visit_plan';
  readonly modelApiPath = 'visit-plans';
  readonly modelStorageKey = 'visit-plans';
  protected override readonly findsGone = 'by ids';
  /** Only the back end decides on the status. */
  override readonly idFields = ['id', 'approval_status_id'];

  /** What ended more than a year ago stays as it is. */
  protected override window(since: string): RemoteQuery {
    const yearAgo = dayjs.utc(DateTimeHelper.localSqlDateString()).subtract(1, 'year').format('YYYY-MM-DD');
    return and(rule('end_date', 'greater_or_equal', yearAgo, 'date'), changedSince(since));
  }

  protected override parents(user: User): Promise<ParentRows> {
    return this.userService.joiningTeam(user);
  }

  protected override source(user: User): RowSource {
    const closing = closingStatuses(VISIT_PLAN, user, this.appState.state.appInfo?.name);
    return { table: this.getTableName(), waits: waitsForLateChanges(VISIT_PLAN, closing, hasUnsentDrafts) };
  }

  /**
   * A plan that was closed on another device waits here for what was changed in its drafts. Where nobody could tell then what
   * came too late, no later read would bring it.
   */
  protected override async merge(read: Read, met?: Set<string>): Promise<void> {
    await super.merge(read, met);
    const left = met ? [] : await columnValues<string>(this.databaseService, { sql: LEFT_OPEN });
    for (const part of chunks(left, MAX_ITEMS_PER_RULE)) {
      await this.readAgain(part).catch((error: unknown) => this.slog({ error }, 'Plans could not be read again'));
    }
  }

  protected override toRemote({ approval_status_id: _, ...row }: RemoteRow): RemoteRow {
    return row;
  }

  /** Where a draft may not be deleted there, the plan comes back as well. */
  protected override remoteRows(): RemoteRows {
    const rows = super.remoteRows();
    const deleteWhole = async (plan: RemoteRow) => {
      if (plan['id']) await this.deleteDraftsOfOthers(plan);
      await rows.delete(plan);
    };
    return { ...rows, delete: deleteWhole };
  }

  /**
   * Of somebody else's plan nothing is sent: a manager's decision is a step of its own, and what his device holds of the
   * rest may be older than what the owner wrote since.
   */
  override async push(uuid: string): Promise<PushResult> {
    const plan = await this.findOneLocalP({ uuid });
    if (!plan || plan.deleted_at || !(await this.isForeign(plan))) return super.push(uuid);
    return (await this.isDecisionUnsent(plan)) ? 'nothing to send' : this.takeOver(plan);
  }

  /**
   * What another device has planned in a plan that was deleted here, which a read may have brought since. Without the plan
   * it would stay there for good.
   */
  private async deleteDraftsOfOthers({ id, uuid }: RemoteRow): Promise<void> {
    const deleted = new Set(await this.draftsOf([uuid as string], 'AND deleted_at IS NOT NULL'));
    for (const visit of await this.visitsThere(id)) {
      if (visit['status_id'] !== VisitStatus.DRAFT || deleted.has(visit['uuid'] as string)) continue;
      await this.api.delete(this.visitService.getEndpointUrl(), visit['uuid'] as string);
    }
  }

  /**
   * Whether a decision of the user about the plan was not sent yet. Until then the plan is still in approval there, and
   * to take it over would undo the decision here.
   */
  private async isDecisionUnsent({ id }: VisitPlan): Promise<boolean> {
    const sql = `SELECT uuid FROM approvals AS t WHERE approvable_type = ? AND approvable_id = ? AND ${unsent('t')}`;
    return (await this.databaseService.rows({ sql, values: [VISIT_PLAN.type, id] })).length > 0;
  }

  /** Whether the plan is somebody else's. */
  async isForeign({ id, owner_id }: VisitPlan): Promise<boolean> {
    return !!id && !!owner_id && owner_id !== (await this.users.getAuthenticatedUserP())?.id;
  }

  /** How many of the plan's visits count towards what the owner's accounts should get. */
  async countNumberOfEngagementVisitsByPlan(plan: VisitPlan): Promise<number> {
    const accounts = await this.databaseService.rows({
      sql: `SELECT id, engagement_target ${ACCOUNTS_OF_OWNER} AND engagement_target > 0`,
      values: [plan.owner_id || plan.created_by_id],
    });
    const visits = await this.databaseService.rows({
      sql: `SELECT visit.account_id ${VISITS_OF_PLAN}`,
      values: [plan.uuid],
    });
    return countEngagementVisits(
      visits.map(([account]) => account as number | null),
      accounts.map(([id, engagement_target]) => ({ id, engagement_target }) as never),
    );
  }

  /** How many visits each of the plans holds, by its uuid; plans without any are left out. */
  async countVisits(plans: string[]): Promise<Map<string, number>> {
    const rows = await this.databaseService.rows({
      sql:
        'SELECT visit_plan_uuid, count(*) FROM visits WHERE deleted_at IS NULL ' +
        'AND visit_plan_uuid IN (SELECT value FROM json_each(?)) GROUP BY visit_plan_uuid',
      values: [JSON.stringify(plans)],
    });
    return new Map(rows as [string, number][]);
  }

  /** Counts what the plan holds and keeps it on the plan, which then has to be sent. */
  async updateVisitPlanWithVisitsInfo(plan: VisitPlan): Promise<VisitPlan> {
    const { uuid, owner_id } = plan;
    const ofOwner = (what: string) => this.number(`SELECT ${what} ${ACCOUNTS_OF_OWNER}`, [owner_id]);
    const prospects = `SELECT count(*) ${VISITS_OF_PLAN} AND account_id IN (${PROSPECTS})`;
    return this.upsertLocalP({
      uuid,
      number_total_visits: await this.number(`SELECT count(*) ${VISITS_OF_PLAN}`, [uuid]),
      number_planned_visits: await this.countNumberOfEngagementVisitsByPlan(plan),
      number_engagement_strategy_visits: await ofOwner('ifnull(sum(engagement_target), 0)'),
      number_prospect_accounts: await ofOwner('ifnull(sum(is_prospect = 1), 0)'),
      number_prospect_visits: await this.number(prospects, [uuid]),
      total_days_planned: await this.eventService.countTotalDaysPlanned(uuid),
      number_accounts: await ofOwner('count(*)'),
      number_planned_accounts: await this.accountService.getPlannedAccounts(uuid, owner_id!),
      number_fully_planned_accounts: await this.accountService.getFullyPlannedAccounts(uuid, owner_id!),
    });
  }

  /** Brings the visits of the plan as the back end has them now. Edits made here since then stay. */
  async readVisits({ id }: VisitPlan): Promise<void> {
    const visits = await this.storeAnswer(this.visitsThere(id), VISIT_ROWS);
    this.visitService.notifyUpdatedData(visits as { uuid: string }[]);
  }

  /** The same, but the drafts here give way to what is there, whatever was changed in them. */
  async takeOverParts({ uuid, id }: RemoteRow): Promise<void> {
    const visits = await this.visitsThere(id);
    const there = new Set(visits.map((visit) => visit['uuid']));
    const drafts = await this.draftsOf([uuid as string]);
    const kept = drafts.filter((visit) => there.has(visit));
    const gone = drafts.filter((visit) => !there.has(visit));
    const before = [...removalOfWhole('visits', gone), ...givingUpParts(kept)];
    await storeRows(this.databaseService, VISIT_ROWS, visits, { before, replaced: kept });
    this.viewUpdateService.wrote({ visits: [], calendar_events: [], attendees: [] });
  }

  getDashboardDataEndpointUrl(): Address {
    return this.api.url('mobile-app/visit-plan-dashboard-data');
  }

  /** The figures of the user and of everybody under him. */
  getDashboardData(): Promise<VisitDashboardFigures[]> {
    return this.api.list<VisitDashboardFigures>(this.getDashboardDataEndpointUrl());
  }

  /** The plans and their visits. */
  override async deleteP(plans: VisitPlan | VisitPlan[] | null | undefined): Promise<void> {
    for (const plan of [plans ?? []].flat()) await this.visitService.deleteP(await this.visitsOf(plan));
    await super.deleteP(plans);
  }

  delete(plan: VisitPlan): Promise<void> {
    return this.deleteP(plan);
  }

  /** The plan, its visits and who would have taken part in them. */
  async deleteVisitPlanAndRelatedData(plan: VisitPlan): Promise<void> {
    await this.deleteVisitsAndRelatedData(await this.visitsOf(plan));
    await this.deleteP(plan);
  }

  /** The times of the visits go with them. All at once: a month has many, and its user waits for the end. */
  async deleteVisitsAndRelatedData(visits: Visit[]): Promise<void> {
    await this.attendeeService.deleteP(await this.attendeeService.findOfVisits(visits));
    await this.visitService.deleteP(visits);
  }

  override deleteLocalP(plans: VisitPlan | VisitPlan[]): Promise<void> {
    return this.removeHere([plans].flat().map(({ uuid }) => uuid));
  }

  /** Drafts mean nothing without their plan. Those that were deleted here stay until that was sent. */
  protected override async removeHere(uuids: string[]): Promise<void> {
    const drafts = await this.draftsOf(uuids, 'AND deleted_at IS NULL');
    await write(this.databaseService, [removal('visit_plans', uuids), ...removalOfWhole('visits', drafts)]);
    // Where the plans come back, their drafts count as known, and would stay without those who take part.
    if (drafts.length) await this.dates.forget(this.attendeeService.modelStorageKey);
    this.viewUpdateService.wrote({ visit_plans: uuids, visits: [], calendar_events: [], attendees: [] });
  }

  /**
   * Changes in its drafts keep a plan here that is gone there. When they are about to leave, their user is told that it
   * is gone.
   */
  protected override outlives(): string {
    return `(${unsent('t')} OR ${hasUnsentDrafts('t')})`;
  }

  /** `also` is fixed SQL. */
  private draftsOf(plans: string[], also = ''): Promise<string[]> {
    const sql =
      'SELECT uuid FROM visits WHERE visit_plan_uuid IN (SELECT value FROM json_each(?)) ' +
      `AND status_id = ${VisitStatus.DRAFT} ${also}`;
    return columnValues<string>(this.databaseService, { sql, values: [JSON.stringify(plans)] });
  }

  private visitsThere(id: unknown): Promise<RemoteRow[]> {
    const query = and(rule('visit_plan_id', 'equal', id));
    const { apiIncludes: include, limit } = this.storeVisitService;
    return this.storeVisitService.findRemoteP({ query, include, limit });
  }

  /** Puts the plan as it is there in the place of what was changed here. */
  private async takeOver(plan: VisitPlan): Promise<PushResult> {
    if (!plan.needsSync()) return 'nothing to send';
    const there = await this.api.findIfThere(this.getEndpointUrl(), plan.uuid);
    if (!there) {
      await this.removeHere([plan.uuid]);
      return 'removed';
    }
    await storeRows(this.databaseService, { table: this.getTableName() }, [there], { replaced: [plan.uuid] });
    this.notifyUpdatedData([plan]);
    return 'sent';
  }

  private visitsOf({ uuid }: VisitPlan): Promise<Visit[]> {
    return this.visitService.findLocalP({ visit_plan_uuid: uuid, deleted_at: null });
  }

  private async number(sql: string, values: ColumnValue[]): Promise<number> {
    return (await this.databaseService.rows({ sql, values }))[0][0] as number;
  }
}
