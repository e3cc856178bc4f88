import { computed, inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { UtilityService } from '../../core/utility.service';
import { SPECIFICATION_JOINS } from '../../services/specifications/specification-joins';
import { SpecificationService } from '../../services/specifications/specification.service';
import { CurrentUser } from '../../session/current-user';
import { betweenTabs } from '../../shared/pages/between-tabs';
import { recordEditor } from '../../shared/pages/record-editor';
import { isLocked, type Lockable } from './specification-lock';

/**
 * The specification that all its tabs share. The screen that holds the tabs provides it, so that what is typed into the
 * general data outlives a change of tab.
 */
@Injectable()
export class OpenSpecification {
  private readonly navigation = inject(NavController);
  private readonly service = inject(SpecificationService);
  private readonly user = inject(CurrentUser);
  private readonly utility = inject(UtilityService);

  readonly editor = recordEditor({
    service: this.service,
    relations: SPECIFICATION_JOINS,
    leaves: 'at once',
    check: () => this.isCurrent(),
    messages: { saved: 'specifications.message.info.savedSucceed' },
    survives: betweenTabs(),
  });
  /** As it is stored. Everything but the general data goes by it, whatever is being typed there. */
  readonly specification = this.editor.storedRecord;
  /** Whether its building parts, texts, surfaces and all else that hangs on it can be changed. */
  readonly isContentLocked = computed(() => this.isLocked('content'));

  /** Nothing can be changed before it is read. */
  isLocked(part: Lockable): boolean {
    const specification = this.specification();
    return !specification || isLocked(part, specification, this.user);
  }

  /** Asked right before its content is changed: the office may have got it since the screen was drawn. */
  async mayChangeContent(): Promise<boolean> {
    await this.editor.refresh();
    if (!this.isContentLocked()) return true;
    this.utility.presentI18nToast({ key: 'specifications.message.info.locked', color: 'warning' });
    return false;
  }

  /** Without the back end nobody knows whether a colleague was faster, so nothing is saved then. */
  async isCurrent(): Promise<boolean> {
    const specification = this.specification()!;
    if (!(await this.service.checkIfOutdated(specification))) return true;
    if (!(await this.service.findOneLocalP({ uuid: specification.uuid, deleted_at: null }))) this.leave();
    return false;
  }

  /** It was deleted by others, and the user has been told. */
  private leave(): void {
    this.editor.cancel();
    void this.navigation.navigateBack('/specifications');
  }
}
