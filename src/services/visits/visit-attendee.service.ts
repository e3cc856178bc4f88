import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { AppName, AppStateService } from '../../core/app-state.service';
import { columnValues } from '../../database/connection';
import { Attendee } from '../../database/entities/visits/attendee';
import type { Visit } from '../../database/entities/visits/visit';
import { liveIds } from '../../database/sql';
import { joinById, NOT_DELETED } from '../../database/where-query';
import { InsertedModelService } from '../../sync/inserted-model.service';
import type { ParentRows } from '../../sync/known-parents';
import type { RemoteRow } from '../../sync/remote-api.service';
import { rule } from '../../sync/remote-query';
import { unsent } from '../../sync/row-markers';
import type { RemoteRows } from '../../sync/row-push';
import type { RowSource } from '../../sync/row-source';
import { modelType } from '../system/model-type';
import { visitWaits } from './whole-visits';

const [VISIT, USER, CONTACT] = [modelType('Visit'), modelType('User'), modelType('Contact')];

/** A user or a contact who takes part in a visit. */
export interface VisitPerson {
  /** Of the rows that say so: two devices may each have added him. */
  uuids: string[];
  visitUuid: string;
  kind: 'user' | 'contact';
  id: number;
  /** Empty when the person is not on this device. */
  name: string;
}

/** Who takes part in visits: users and contacts. */
@Injectable({ providedIn: 'root' })
export class VisitAttendeeService extends InsertedModelService<Attendee> {
  private readonly appState = inject(AppStateService);

  readonly modelType = Attendee;
  readonly tableAlias = 'visit_attendee';
  readonly modelApiPath = 'attendees';
  readonly modelStorageKey = 'visit-attendees';
  override readonly apiIncludes = ['attendable'];
  override readonly idFields = ['id', 'targetable_id'];
  override readonly limit: number = 500;
  protected readonly identity = ['targetable_type', 'targetable_id', 'attendable_type', 'attendable_id'];
  protected override readonly edited = ['attendee_type_id'];

  /** "Pellix SFA" also shows the contacts who take part. */
  protected override async parents(): Promise<ParentRows> {
    const { name } = await firstValueFrom(this.appState.appInfo$);
    const people = name === AppName.SFA ? ['User', 'Contact'] : ['User'];
    return {
      field: 'targetable_id',
      type: 'string',
      ids: liveIds('visits'),
      rules: [
        rule('attendable_type', 'in', people.map(modelType), 'string'),
        rule('targetable_type', 'equal', VISIT, 'string'),
      ],
    };
  }

  /** "Quorvane" keeps only colleagues, with their user rows, and each of them once for a visit. */
  protected override source(): RowSource {
    const table = this.getTableName();
    const columns: RowSource['columns'] = {
      targetable_uuid: (at) => visitUuid(at('targetable_uuid'), at('targetable_id')),
    };
    if (this.appState.state.appInfo?.name === AppName.SFA) return { table, columns };
    return {
      table,
      columns: {
        ...columns,
        uuid: (at) =>
          `iif(${at('attendable.data.username')} IS NULL OR EXISTS (SELECT 1 FROM attendees AS known ` +
          `WHERE known.targetable_uuid = ${visitUuid(at('targetable_uuid'), at('targetable_id'))} ` +
          `AND known.attendable_id = ${at('attendable_id')} AND known.attendable_type = ${at('attendable_type')} ` +
          `AND known.targetable_type = ${at('targetable_type')} AND known.uuid <> ${at('uuid')}), NULL, ${at('uuid')})`,
      },
      includes: [
        {
          include: 'attendable',
          table: 'users',
          columns: { uuid: (at) => `iif(${at('username')} IS NULL, NULL, ${at('uuid')})` },
        },
      ],
    };
  }

  /** An attendee waits for its visit. */
  override async unsentUuids(): Promise<string[]> {
    const sql = `SELECT uuid FROM attendees AS t WHERE ${unsent('t')} AND NOT ${visitWaits('t.targetable_uuid')}`;
    return columnValues<string>(this.databaseService, { sql });
  }

  /** The back end names the visit by its id, which an attendee of a new one does not know yet. */
  protected override remoteRows(): RemoteRows {
    const rows = super.remoteRows();
    const complete = async (row: RemoteRow) => Object.assign(row, await this.visitOf(row));
    return {
      ...rows,
      update: async (row) => rows.update(await complete(row)),
      delete: async (row) => rows.delete(await complete(row)),
    };
  }

  /**
   * Adds an attendee. Who takes part in the visit already is not added twice; who was taken out of it comes back as a
   * new row, since the old one's deletion may be on its way.
   */
  protected override async saveHere(attendees: Partial<Attendee>[]): Promise<Attendee[]> {
    const saved: Attendee[] = [];
    for (const attendee of attendees) {
      const visit = await this.visitOf(attendee as RemoteRow);
      saved.push((await this.sameIn(visit, attendee)) ?? (await super.saveHere([Object.assign(attendee, visit)]))[0]);
    }
    return saved;
  }

  upsertLocal(attendee: Partial<Attendee>): Promise<Attendee> {
    return this.upsertLocalP(attendee);
  }

  getVisitAttendeesP({ visit, ignoreDeleted = true }: { visit: Pick<Visit, 'uuid'>; ignoreDeleted?: boolean }) {
    const ofVisit = { targetable_type: VISIT, targetable_uuid: visit.uuid };
    return this.findLocalP(ignoreDeleted ? { ...ofVisit, deleted_at: null } : ofVisit);
  }

  /** The attendees of some visits, deleted ones too. */
  findOfVisits(visits: Pick<Visit, 'uuid'>[]): Promise<Attendee[]> {
    const rules = [
      { property: 'targetable_type', operator: '=', value: VISIT },
      { property: 'targetable_uuid', operator: 'in', value: visits.map(({ uuid }) => uuid) },
    ];
    return this.findLocalWhereP({ condition: 'AND', rules });
  }

  /** The users who take part in a visit, by name, each with the kind of his part. */
  findColleagues(visitUuid: string): Promise<Attendee[]> {
    const rules = [
      NOT_DELETED,
      { property: 'targetable_uuid', operator: '=', value: visitUuid },
      { property: 'targetable_type', operator: '=', value: VISIT },
      { property: 'attendable_type', operator: '=', value: USER },
    ];
    const orderBy = { sort: 'attendee.fullname' };
    return this.findLocalWhereP({ condition: 'AND', rules, orderBy }, [
      { table: 'users', alias: 'attendee', property: 'id', joinProperty: 'attendable_id' },
      ...joinById('std_list_items', ['attendee_type']),
    ]);
  }

  /** Who takes part in these visits, each once, by name: first the users, then the contacts. */
  async findPeople(visitUuids: string[]): Promise<VisitPerson[]> {
    const rows = await this.databaseService.rows({
      sql:
        'SELECT json_group_array(DISTINCT t.uuid), t.targetable_uuid, t.attendable_type = ?1, t.attendable_id, ' +
        "ifnull(iif(t.attendable_type = ?1, user.fullname, contact.full_name), '') AS name FROM attendees AS t " +
        'LEFT JOIN users AS user ON t.attendable_type = ?1 AND user.id = t.attendable_id ' +
        'LEFT JOIN contacts AS contact ON t.attendable_type = ?2 AND contact.id = t.attendable_id ' +
        'WHERE t.targetable_uuid IN (SELECT value FROM json_each(?3)) AND t.deleted_at IS NULL ' +
        'AND t.attendable_type IN (?1, ?2) GROUP BY t.targetable_uuid, t.attendable_type, t.attendable_id ORDER BY t.attendable_type = ?2, name',
      values: [USER, CONTACT, JSON.stringify(visitUuids)],
    });
    return rows.map(([uuids, visitUuid, isUser, id, name]) => {
      return {
        uuids: JSON.parse(uuids as string),
        visitUuid,
        kind: isUser ? 'user' : 'contact',
        id,
        name,
      } as VisitPerson;
    });
  }

  /** Takes somebody out of a visit. His rows may have got other uuids since he was shown. */
  async leaveOut({ visitUuid, kind, id }: VisitPerson): Promise<void> {
    const people = await this.findPeople([visitUuid]);
    const rows = people.filter((person) => person.kind === kind && person.id === id).flatMap(({ uuids }) => uuids);
    await this.deleteP(rows.map((uuid) => new Attendee({ uuid })));
  }

  /** Another row for the same person in a visit. */
  private async sameIn(visit: Partial<Attendee>, attendee: Partial<Attendee>): Promise<Attendee | null> {
    if (this.appState.state.appInfo?.name === AppName.SFA || attendee.deleted_at) return null;
    const known = await this.findOneLocalP({
      targetable_uuid: visit.targetable_uuid ?? '',
      targetable_type: attendee.targetable_type ?? VISIT,
      attendable_id: attendee.attendable_id ?? 0,
      attendable_type: attendee.attendable_type ?? '',
      deleted_at: null,
    });
    return known?.uuid === attendee.uuid ? null : known;
  }

  /** The id and the uuid of the visit, of which an attendee may have only one. */
  private async visitOf({ targetable_id, targetable_uuid }: RemoteRow): Promise<Partial<Attendee>> {
    const [visit] = await this.databaseService.rows({
      sql: 'SELECT id, uuid FROM visits WHERE uuid = ? OR (? IS NULL AND id = ?)',
      values: [targetable_uuid, targetable_uuid, targetable_id].map((value) => (value || null) as string | null),
    });
    return visit ? { targetable_id: visit[0] as number | null, targetable_uuid: visit[1] as string } : {};
  }
}

const visitUuid = (uuid: string, id: string): string =>
  `ifnull(nullif(${uuid}, ''), (SELECT visit.uuid FROM visits AS visit WHERE visit.id = ${id}))`;
