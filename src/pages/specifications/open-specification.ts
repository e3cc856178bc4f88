import { computed, effect, inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { UtilityService } from '../../core/utility.service';
import type { Specification } from '../../database/entities/specifications/specification';
import { SavedRecordsService } from '../../jobs/saved-records.service';
import { SPECIFICATION } from '../../services/approvals/approvables';
import { ApprovalRequests } from '../../services/approvals/approval-requests.service';
import { SpecificationBuildingPartService } from '../../services/specifications/specification-building-part.service';
import { SPECIFICATION_JOINS } from '../../services/specifications/specification-joins';
import { SpecificationService } from '../../services/specifications/specification.service';
import { CurrentUser } from '../../session/current-user';
import { betweenTabs } from '../../shared/pages/between-tabs';
import { LeaveScreenService } from '../../shared/pages/leave-screen.service';
import { recordEditor } from '../../shared/pages/record-editor';
import { ConfirmService } from '../../shared/ui/confirm.service';
import { isLocked, LOCKED_WITH, type Lockable } from './specification-lock';

/**
 * The specification that all its tabs share. The screen that holds the tabs provides it, so that what is typed into the
 * general data outlives a change of tab.
 */
@Injectable()
export class OpenSpecification {
  private readonly buildingParts = inject(SpecificationBuildingPartService);
  private readonly confirm = inject(ConfirmService);
  private readonly isOwnAddress = betweenTabs();
  private readonly leaving = inject(LeaveScreenService);
  private readonly navigation = inject(NavController);
  private readonly requests = inject(ApprovalRequests);
  private readonly router = inject(Router);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly service = inject(SpecificationService);
  private readonly user = inject(CurrentUser);
  private readonly utility = inject(UtilityService);

  readonly editor = recordEditor({
    service: this.service,
    relations: SPECIFICATION_JOINS,
    leaves: 'at once',
    check: async (_, changed) => (await this.isCurrent()) && this.mayChange(changed),
    messages: { saved: 'specifications.message.info.savedSucceed' },
    saved: (specification) =>
      void this.addScores(specification).catch((error) => this.utility.handleError(error, 'nen2767')),
    survives: this.isOwnAddress,
  });
  /** As it is stored. Everything but the general data goes by it, whatever is being typed there. */
  readonly specification = this.editor.storedRecord;
  /** For the titles. Many specifications differ only in their phase, and one without a name has its number. */
  readonly name = computed(() => {
    const { name, id } = this.specification() ?? {};
    return name && id ? `${name} (${id})` : name || String(id ?? '');
  });
  /** Whether the specification is read. What belongs to it can only be read afterwards. */
  readonly isRead = computed(() => this.editor.state() !== 'loading');
  /** Whether its building parts, texts, surfaces and all else that hangs on it can be changed. */
  readonly isContentLocked = computed(() => this.isLocked('content'));

  constructor() {
    // It was deleted by others, or completed and sent: back to the list of specifications.
    let wasHere = false;
    effect(() => {
      const isGone = wasHere && this.editor.state() === 'missing';
      wasHere = !!this.specification();
      if (isGone) this.leave();
    });
  }

  /** Nothing can be changed before it is read. */
  isLocked(part: Lockable): boolean {
    const specification = this.specification();
    return !specification || isLocked(part, specification, this.user);
  }

  mayChangeContent(): Promise<boolean> {
    return this.mayChangePart('content');
  }

  /** Asked right before something is changed: the office may have got it since the screen was drawn. */
  async mayChangePart(part: Lockable): Promise<boolean> {
    await this.editor.refresh();
    if (!this.isLocked(part)) return this.takeRequestBack();
    this.tellLock();
    return false;
  }

  /** The office may have got it since the user began to type. */
  private async mayChange(columns: ReadonlySet<string>): Promise<true | string[]> {
    await this.editor.refresh();
    const locked = [...columns].filter((name) => LOCKED_WITH[name] && this.isLocked(LOCKED_WITH[name]));
    if (locked.length) this.tellLock();
    return locked.length ? locked : !columns.size || this.takeRequestBack();
  }

  private tellLock(): void {
    this.utility.presentI18nToast({ key: 'specifications.message.info.locked', color: 'warning' });
  }

  /**
   * What is typed and not saved stands in no report, and an approval locks it. Asked before either; false when the user
   * wants to go on with his input first.
   */
  async settleInput(): Promise<boolean> {
    await this.leaving.whenSaved([this.editor]);
    if (!this.editor.isChanged()) return true;
    const isKept = await this.confirm.askEither('specifications.message.dialog.unsaved');
    if (isKept) return (await this.editor.save()) === 'saved';
    if (isKept === false) this.editor.cancel();
    return isKept === false;
  }

  /** Asked right before anything of it is changed: the office was to approve what the user saw when he asked. */
  async takeRequestBack(): Promise<true> {
    await this.requests.takeBack(SPECIFICATION, this.specification()!.uuid);
    return true;
  }

  /** Without the back end nobody knows whether a colleague was faster, so nothing is saved then. */
  async isCurrent(): Promise<boolean> {
    const specification = this.specification()!;
    if (!(await this.service.checkIfOutdated(specification))) return true;
    if (!(await this.service.findOneLocalP({ uuid: specification.uuid, deleted_at: null }))) {
      // It was deleted there, of which the user has been told: nothing can be saved any more.
      this.editor.cancel();
      await this.editor.refresh();
    }
    return false;
  }

  /** Its types say whether it is scored: that may have been ticked after the building parts were chosen. */
  private async addScores(specification: Specification): Promise<void> {
    if (this.isContentLocked()) return;
    const scores = await this.buildingParts.addMissingScores(specification);
    const records = scores.map(({ uuid }) => ({ table: 'specification_nen2767_scores', uuid }));
    if (records.length) await this.savedRecords.send(records, 'at once');
  }

  private leave(): void {
    // Another screen may have been opened over it.
    if (this.isOwnAddress(this.router.parseUrl(this.router.url))) void this.navigation.navigateBack('/specifications');
  }
}
