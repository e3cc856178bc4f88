import { inject, Injectable } from '@angular/core';
import { Timers } from '../../core/timers';
import { UtilityService } from '../../core/utility.service';
import type { SpecificationSection } from '../../database/entities/specifications/specification-section';
import { SpecificationSectionService } from '../../services/specifications/specification-section.service';
import { overtakenEdits, valuesOf } from '../../shared/pages/overtaken-edits';

/** Milliseconds without a change after which the back end is asked. */
const PAUSE = 500;

/** Texts of a section that are about to be saved. */
export interface TypedTexts {
  /** The section as the user sees it stored. */
  shown: SpecificationSection;
  /** What he has typed, by column. */
  typed: ReadonlyMap<string, unknown>;
}

/** Looks for what others have written in place of texts that are about to be saved. */
@Injectable({ providedIn: 'root' })
export class NewerTexts {
  private readonly sections = inject(SpecificationSectionService);
  private readonly timers = inject(Timers);
  private readonly utility = inject(UtilityService);
  private newest?: readonly TypedTexts[];

  /** Call it with each change: asks the back end as soon as the user pauses, so that no save has to wait for it. */
  lookSoon(texts: readonly TypedTexts[]): void {
    this.newest = texts;
    this.timers.after(PAUSE, () => this.look(texts).catch(() => undefined));
  }

  /** Who has typed on is asked about later, and may have saved that by now. */
  private async look(texts: readonly TypedTexts[]): Promise<void> {
    if (texts === this.newest) await this.sections.readNewer(texts.map(({ shown }) => shown.uuid));
    if (texts === this.newest) await this.areThere(texts);
  }

  /**
   * Whether somebody else has written in the same place since these were shown, as far as it is stored here. Then the user
   * has been told, and his screen shows both. His next save holds.
   */
  async areThere(texts: readonly TypedTexts[]): Promise<boolean> {
    const uuids = texts.map(({ shown }) => shown.uuid);
    const stored = await this.sections.getRepository().findByKeys(uuids);
    const isOvertaken = stored.some((row) => {
      const { shown, typed } = texts.find((each) => each.shown.uuid === row.uuid)!;
      return overtakenEdits(typed, valuesOf(shown, typed.keys()), row).length > 0;
    });
    if (isOvertaken) {
      this.utility.presentI18nToast({ key: 'specifications.message.info.outdatedLocalData', color: 'critical' });
    }
    return isOvertaken;
  }
}
