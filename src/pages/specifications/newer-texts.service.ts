import { inject, Injectable } from '@angular/core';
import { UtilityService } from '../../core/utility.service';
import type { SpecificationSection } from '../../database/entities/specifications/specification-section';
import { SpecificationSectionService } from '../../services/specifications/specification-section.service';
import { overtakenEdits, valuesOf } from '../../shared/pages/overtaken-edits';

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
  private readonly utility = inject(UtilityService);

  /**
   * Whether the user has yet to see what somebody else wrote in the same place. Then he has been told, and it is stored
   * here, so that his screen shows both. His next save holds.
   */
  async areThere(texts: readonly TypedTexts[]): Promise<boolean> {
    const uuids = texts.map(({ shown }) => shown.uuid);
    await this.sections.readNewer(uuids);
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
