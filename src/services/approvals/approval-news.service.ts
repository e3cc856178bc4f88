import { inject, Injectable } from '@angular/core';
import { auditTime, concatMap, filter, skip } from 'rxjs';
import { LoggerService } from '../../core/logger.service';
import { columnValues } from '../../database/connection';
import { DatabaseService } from '../../database/database.service';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import { ViewUpdateService } from '../../database/view-update.service';
import { DIRECT_ORDER, SPECIFICATION, type Approvable } from './approvables';
import { ApprovalCalls } from './approval-calls.service';
import { ApprovalService } from './approval.service';

const KINDS = [DIRECT_ORDER, SPECIFICATION];
const TABLES: string[] = KINDS.map(({ table }) => table);
const { OPEN, IN_APPROVAL, REJECTED } = ApprovalStatus;

/** A synchronisation writes in many steps, in milliseconds. */
const WRITES_GATHERED = 300;

/** Tells the user of each rejection, whichever way it arrives: a synchronisation may read the record before all else. */
@Injectable({ providedIn: 'root' })
export class ApprovalNews {
  private readonly approvals = inject(ApprovalService);
  private readonly calls = inject(ApprovalCalls);
  private readonly database = inject(DatabaseService);
  private readonly logger = inject(LoggerService);
  private readonly views = inject(ViewUpdateService);
  /** What can be rejected, by the tables: each record with when it was changed last, if it is rejected. */
  private readonly seen = new Map<string, Map<string, string>>();

  /** Begins to follow the records. What was decided before is no news. */
  async follow(): Promise<void> {
    for (const kind of KINDS) this.seen.set(kind.table, await this.read(kind));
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
      const before = this.seen.get(kind.table)!;
      const now = await this.read(kind);
      this.seen.set(kind.table, now);
      for (const [uuid, rejected] of now) {
        const known = before.get(uuid);
        if (rejected && known !== undefined && known !== rejected) await this.tell(kind, uuid, !!known);
      }
    }
  }

  private async tell(kind: Approvable, uuid: string, wasRejected: boolean): Promise<void> {
    const [id] = await columnValues<number>(this.database, {
      sql: `SELECT id FROM ${kind.table} WHERE uuid = ?`,
      values: [uuid],
    });
    const before = await this.approvals.latestDecision(kind, id);
    // Without the reason he is told all the same.
    await this.calls.adoptSteps(kind, id).catch((error: unknown) => this.note(error));
    // Without a new decision something else was changed in it. Where none was known, as on a new device, it is an old one.
    if (wasRejected && (!before || (await this.approvals.latestDecision(kind, id))?.uuid === before.uuid)) return;
    await this.calls.tellRejection(kind, uuid);
  }

  /** Another device may have submitted what is open here. */
  private async read({ table }: Approvable): Promise<Map<string, string>> {
    const rows = await this.database.rows({
      sql:
        `SELECT uuid, iif(approval_status_id = ${REJECTED}, ifnull(updated_at, ''), '') FROM ${table} ` +
        `WHERE deleted_at IS NULL AND (approval_status_id IN (${OPEN}, ${IN_APPROVAL}, ${REJECTED}) OR request_approval > 0)`,
    });
    return new Map(rows as [string, string][]);
  }

  private note(error: unknown): void {
    void this.logger.warn('The reason of a rejection could not be read.', { section: 'approval-news', error });
  }
}
