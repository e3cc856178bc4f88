/*
 * Asks the back end, one after the other, for the specifications that are in approval on this
 * device. Where the answer shows another status, that state is taken over here first, and then the
 * user may be told. A failure ends the work on one specification, a lost connection the whole
 * round.
 */
import { inject, Injectable } from '@angular/core';
import { LoggerService } from '../../core/logger.service';
import { UtilityService } from '../../core/utility.service';
import { ApprovalStatus } from '../../database/entities/approvals/approval';
import type { Specification } from '../../database/entities/specifications/specification';
import { isConnectionLost } from '../../sync/remote-api.service';
import { SPECIFICATION } from '../approvals/approvables';
import { ApprovalCalls } from '../approvals/approval-calls.service';
import { SpecificationService } from './specification.service';

const SECTION = 'updating-specifications-in-approval';

/** Follows the specifications that wait for the office. */
@Injectable({ providedIn: 'root' })
export class SpecificationApprovals {
  private readonly calls = inject(ApprovalCalls);
  private readonly logger = inject(LoggerService);
  private readonly specifications = inject(SpecificationService);
  private readonly utility = inject(UtilityService);

  /** Asks for each of them, and tells the user of those that were decided. */
  async updateInApprovalSpecifications({ uiFeedback = true } = {}): Promise<void> {
    void this.logger.debug('Fetching for Specifications with In approval status.', { section: SECTION });
    const waiting = { approval_status_id: ApprovalStatus.IN_APPROVAL, deleted_at: null };
    for (const specification of await this.specifications.findLocalP(waiting)) {
      try {
        await this.update(specification, uiFeedback);
      } catch (error) {
        // The next round comes within seconds. Until then one that fails keeps no other from being asked for.
        void this.logger.warn('No news of a specification.', { section: SECTION, uuid: specification.uuid, error });
        // Without a connection the remaining ones would fail as well, so they are left for the
        // next round.
        if (isConnectionLost(error)) return;
      }
    }
  }

  private async update(specification: Specification, uiFeedback: boolean): Promise<void> {
    const there = await this.specifications.checkForRemoteDeletedSpecification(specification.uuid);
    // With no row from there, or one that still waits, there is no decision to take over or tell.
    if (!there || there['approval_status_id'] === ApprovalStatus.IN_APPROVAL) return;
    const status = await this.calls.adoptState(SPECIFICATION, specification, there);
    // Comes after adoptState on purpose: a silent round still takes over the decision and leaves
    // out the message alone.
    if (!uiFeedback) return;
    const parameters = { id: specification.id };
    if (status === ApprovalStatus.APPROVED) {
      this.utility.presentI18nToast({ key: 'specifications.message.info.specificationApproved', parameters });
    }
    // Any status other than approved or rejected is taken over without a message.
    if (status === ApprovalStatus.REJECTED) await this.calls.tellRejection(SPECIFICATION, specification.uuid);
  }
}
