import { inject, Injectable, Injector, type Type } from '@angular/core';
import { columnValues } from '../database/connection';
import { DatabaseService } from '../database/database.service';
import type { ColumnValue } from '../database/table-info';
import { OWES_APPROVAL_CALL, SPECIFICATION } from '../services/approvals/approvables';
import { ApprovalCalls } from '../services/approvals/approval-calls.service';
import { ApprovalService } from '../services/approvals/approval.service';
import { LateChanges } from '../services/approvals/late-changes.service';
import { unsentPartsQueries } from '../services/record-parts';
import { SpecificationBuildingPartService } from '../services/specifications/specification-building-part.service';
import { SpecificationNen2767ScoreService } from '../services/specifications/specification-nen2767-score.service';
import { SpecificationNenScoreCardService } from '../services/specifications/specification-nen-score-card.service';
import { SpecificationSectionService } from '../services/specifications/specification-section.service';
import { SpecificationSurfaceFilterService } from '../services/specifications/specification-surface-filter.service';
import { SpecificationSurfacePreTreatmentService } from '../services/specifications/specification-surface-pre-treatment.service';
import { SpecificationSurfaceService } from '../services/specifications/specification-surface.service';
import { SpecificationService } from '../services/specifications/specification.service';
import { PartFailures } from '../sync/part-failures';
import { isRefusal } from '../sync/remote-api.service';
import { unsent } from '../sync/row-markers';
import type { PushResult } from '../sync/row-push';
import { SyncSection } from '../sync/sync-section';
import { AttachmentSender } from './attachment-sender.service';
import type { RecordSender, SendingJob } from './record-sender';

interface PartSender extends Pick<RecordSender, 'push'> {
  /** Where a row may get another uuid on its way. What belongs to it is found by the new one. */
  currentUuid?(uuid: string): Promise<string>;
  /** Merges rows that are about to leave. */
  readBeforeSending?(uuids: string[]): Promise<void>;
}

/** What sends one row of each table that belongs to specifications. */
const SERVICES: Record<string, Type<PartSender>> = {
  attachments: AttachmentSender,
  specification_building_part: SpecificationBuildingPartService,
  specification_nen2767_scores: SpecificationNen2767ScoreService,
  specification_nen_score_cards: SpecificationNenScoreCardService,
  specification_section: SpecificationSectionService,
  specification_surface_filters: SpecificationSurfaceFilterService,
  specification_surface_pre_treatment: SpecificationSurfacePreTreatmentService,
  specification_surfaces: SpecificationSurfaceService,
};

/** Sends rows with all that belongs to them: each part after its row, without which the back end could not take it. */
@Injectable({ providedIn: 'root' })
class SpecificationParts {
  private readonly database = inject(DatabaseService);
  private readonly injector = inject(Injector);

  async sendWhole(table: string, uuid: string, sending: SendingJob): Promise<PushResult> {
    const sender = this.injector.get(SERVICES[table]);
    const result = await sender.push(uuid, sending);
    if (result !== 'removed') await this.sendParts(table, (await sender.currentUuid?.(uuid)) ?? uuid, sending);
    return result;
  }

  /** One that the back end refuses does not keep the others here. */
  async sendParts(table: string, uuid: string, sending: SendingJob): Promise<void> {
    const failures = new PartFailures();
    for (const part of unsentPartsQueries(table)) {
      const uuids = await this.uuids(part.sql, uuid);
      // All at once, since a specification has many.
      await this.injector.get(SERVICES[part.table]).readBeforeSending?.(uuids);
      for (const each of uuids) {
        await failures.attempt(
          () => this.sendWhole(part.table, each, sending),
          (error) => !isRefusal(error),
        );
      }
    }
    failures.tell();
  }

  async uuids(sql: string, ...values: ColumnValue[]): Promise<string[]> {
    return columnValues<string>(this.database, { sql, values });
  }
}

/** Sends a specification, and then what the user wants with its approval: that needs all of it on the back end. */
@Injectable({ providedIn: 'root' })
export class SpecificationCascade implements RecordSender {
  private readonly approvals = inject(ApprovalService);
  private readonly calls = inject(ApprovalCalls);
  private readonly lateChanges = inject(LateChanges);
  private readonly parts = inject(SpecificationParts);
  private readonly specifications = inject(SpecificationService);

  unsentUuids(): Promise<string[]> {
    const owed = `(${OWES_APPROVAL_CALL} AND t.deleted_at IS NULL)`;
    return this.parts.uuids(`SELECT uuid FROM specifications AS t WHERE ${unsent('t')} OR ${owed}`);
  }

  async push(uuid: string, sending: SendingJob): Promise<PushResult> {
    const comment = sending.options['comment'] as string | undefined;
    const options = { uuid, comment, logSection: SyncSection.SINGLE_ENTITY, showUiFeedback: true };
    if (!(await this.calls.settleAsked(SPECIFICATION, options))) sending.isSilent = true;
    const specification = (await this.specifications.findOneLocalP({ uuid }))!;
    const isOwed = !!specification.request_approval || !!specification.recall_approval;
    if (!specification.needsSync()) {
      if (!isOwed) return 'nothing to send';
      // Whether it still exists there was checked already for a record with changes. This one has none and only owes a
      // call.
      if (specification.id && !(await this.specifications.checkForRemoteDeletedSpecification(uuid))) return 'removed';
    }
    const result = await this.specifications.push(uuid);
    if (result === 'removed' || !isOwed) return result;
    if (specification.request_approval) await this.parts.sendParts('specifications', uuid, sending);
    if (!(await this.approvals.synchronizeSpecificationApprovals(options))) sending.isSilent = true;
    return result;
  }

  /** Sends the specification with all that belongs to it, but makes no call about its approval. */
  async sendAll(uuid: string, sending: SendingJob): Promise<void> {
    await this.lateChanges.giveUp('specifications', uuid);
    if ((await this.specifications.push(uuid)) === 'removed') return;
    await this.parts.sendParts('specifications', uuid, sending);
  }
}

/** Sends a building part, and the score that its base got with it. */
@Injectable({ providedIn: 'root' })
export class BuildingPartCascade implements RecordSender {
  private readonly buildingParts = inject(SpecificationBuildingPartService);
  private readonly parts = inject(SpecificationParts);
  private readonly scores = inject(SpecificationNen2767ScoreService);

  unsentUuids(): Promise<string[]> {
    return this.parts.uuids(`SELECT uuid FROM specification_building_part AS t WHERE ${unsent('t')}`);
  }

  async push(uuid: string, sending: SendingJob): Promise<PushResult> {
    const scores = await this.parts.uuids(
      'SELECT t.uuid FROM specification_nen2767_scores AS t JOIN building_parts AS part ON part.base_id = t.base_id ' +
        'JOIN specification_building_part AS chosen ON chosen.building_part_id = part.id ' +
        `AND chosen.specification_id = t.specification_id WHERE chosen.uuid = ? AND ${unsent('t')}`,
      uuid,
    );
    const result = await this.buildingParts.push(uuid);
    for (const score of scores) await this.scores.push(score);
    // The surfaces that were deleted with it, before it was chosen again.
    const deleted = await this.parts.uuids(
      'SELECT uuid FROM specification_surfaces WHERE specification_building_part_uuid = ? AND deleted_at IS NOT NULL',
      uuid,
    );
    for (const surface of deleted) await this.parts.sendWhole('specification_surfaces', surface, sending);
    return result;
  }
}

/** Sends a condition score with its cards. */
@Injectable({ providedIn: 'root' })
export class NenScoreCascade implements RecordSender {
  private readonly parts = inject(SpecificationParts);
  private readonly scores = inject(SpecificationNen2767ScoreService);

  unsentUuids(): Promise<string[]> {
    return this.scores.unsentUuids();
  }

  push(uuid: string, sending: SendingJob): Promise<PushResult> {
    return this.parts.sendWhole('specification_nen2767_scores', uuid, sending);
  }
}

/** Sends a surface with its pre-treatments, filter choices and photos. */
@Injectable({ providedIn: 'root' })
export class SurfaceCascade implements RecordSender {
  private readonly parts = inject(SpecificationParts);
  private readonly surfaces = inject(SpecificationSurfaceService);

  unsentUuids(): Promise<string[]> {
    return this.surfaces.unsentUuids();
  }

  push(uuid: string, sending: SendingJob): Promise<PushResult> {
    return this.parts.sendWhole('specification_surfaces', uuid, sending);
  }
}
