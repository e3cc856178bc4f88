import { inject, Injectable } from '@angular/core';
import { clock } from '../core/clock';
import { TranslationService } from '../core/translation.service';
import { UtilityService } from '../core/utility.service';

/** Milliseconds after which a further loss is told by itself. */
const TOGETHER = 60_000;
/** More names would fill a phone's screen. */
const NAMES = 5;

/**
 * Tells the user that his edits of a record are lost, since it was deleted on another device, or that he could not delete
 * it. Records that are found shortly after one another share a notice.
 */
@Injectable({ providedIn: 'root' })
export class LostEdits {
  private readonly translation = inject(TranslationService);
  private readonly utility = inject(UtilityService);
  /** What each notice names: the records by their table. */
  private readonly told = new Map<string, { latest: number; lost: Map<string, string[]> }>();

  async tell(table: string, name: string, key = 'lateChanges.deleted.records'): Promise<void> {
    const latest = clock.now();
    const before = this.told.get(key);
    const lost = before && Math.abs(latest - before.latest) <= TOGETHER ? before.lost : new Map<string, string[]>();
    this.told.set(key, { latest, lost });
    lost.set(table, [...(lost.get(table) ?? []), name]);
    const records = await Promise.all([...lost].map(([each, names]) => this.describe(each, names)));
    // The sentence has a full stop of its own: many firms end in one, such as "Kft.".
    const parameters = { records: records.join('; ').replace(/\.$/, '') };
    this.utility.presentI18nToast({ key, ends: [key], color: 'warning', stays: true, parameters });
  }

  private async describe(table: string, names: string[]): Promise<string> {
    const model = await this.translation.translate(`models.${table}`);
    const shown = names.filter(Boolean).slice(0, NAMES);
    if (!shown.length) return model;
    return `${model} – ${shown.join(', ')}${names.length > shown.length ? ' …' : ''}`;
  }
}
