import { inject, Injectable } from '@angular/core';
import { auditTime, concatMap, filter, skip } from 'rxjs';
import { LoggerService } from '../../core/logger.service';
import { columnValues } from '../../database/connection';
import { DatabaseService } from '../../database/database.service';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import { ViewUpdateService } from '../../database/view-update.service';
import { DIRECT_ORDER, SPECIFICATION, type Approvable } from './approvables';
import { ApprovalCalls } from './approval-calls.service';

const KINDS = [DIRECT_ORDER, SPECIFICATION];
const TABLES: string[] = KINDS.map(({ table }) => table);
const { OPEN, IN_APPROVAL, REJECTED } = ApprovalStatus;

/** A synchronisation writes in many steps, in milliseconds. */
const WRITES_GATHERED = 300;

/** Tells the user of each rejection, whichever way it arrives: a synchronisation may read the record before all else. */
@Injectable({ providedIn: 'root' })
export class ApprovalNews {
  private readonly calls = inject(ApprovalCalls);
  private readonly database = inject(DatabaseService);
  private readonly logger = inject(LoggerService);
  private readonly views = inject(ViewUpdateService);
  /** What nobody has decided yet, by the tables. Another device may have submitted what is open here. */
  private readonly undecided = new Map<string, string[]>();

  /** Begins to follow the records. What was decided before is no news. */
  async follow(): Promise<void> {
    for (const kind of KINDS) this.undecided.set(kind.table, await this.readUndecided(kind));
    this.views.uuidsMap$
      .pipe(
        skip(1),
        filter((written) => Object.values(written).some((table) => TABLES.includes(table))),
        auditTime(WRITES_GATHERED),
        concatMap(() => this.look().catch((error: unknown) => this.note(error))),
      )
      .subscribe();
  }

  private async look(): Promise<void> {
    for (const kind of KINDS) {
      const before = this.undecided.get(kind.table)!;
      const undecided = await this.readUndecided(kind);
      this.undecided.set(kind.table, undecided);
      const decided = before.filter((uuid) => !undecided.includes(uuid));
      if (decided.length) await this.tell(kind, decided);
    }
  }

  private async tell(kind: Approvable, decided: string[]): Promise<void> {
    const rejected = await this.database.rows({
      sql:
        `SELECT uuid, id FROM ${kind.table} WHERE uuid IN (SELECT value FROM json_each(?)) ` +
        `AND approval_status_id = ${REJECTED} AND deleted_at IS NULL`,
      values: [JSON.stringify(decided)],
    });
    for (const [uuid, id] of rejected) {
      // Without the reason he is told all the same.
      await this.calls.adoptSteps(kind, id as number).catch((error: unknown) => this.note(error));
      await this.calls.tellRejection(kind, uuid as string);
    }
  }

  private readUndecided({ table }: Approvable): Promise<string[]> {
    const asked = `request_approval > 0 AND approval_status_id IS NOT ${REJECTED}`;
    const sql = `SELECT uuid FROM ${table} WHERE deleted_at IS NULL AND (approval_status_id IN (${OPEN}, ${IN_APPROVAL}) OR ${asked})`;
    return columnValues<string>(this.database, { sql });
  }

  private note(error: unknown): void {
    void this.logger.warn('The reason of a rejection could not be read.', { section: 'approval-news', error });
  }
}
