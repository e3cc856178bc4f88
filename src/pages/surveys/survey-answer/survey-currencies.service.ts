import { inject, Injectable } from '@angular/core';
import { TranslationService } from '../../../core/translation.service';
import { StandardListService } from '../../../services/system/standard-list.service';
import { CurrentUser } from '../../../session/current-user';

/** The currencies of amounts. An answer keeps the text of one, such as "EUR". */
@Injectable({ providedIn: 'root' })
export class SurveyCurrencies {
  private readonly lists = inject(StandardListService);
  private readonly me = inject(CurrentUser);
  private readonly translation = inject(TranslationService);

  /** `own` is missing for a user without a currency. */
  async read(): Promise<{ all: string[]; own?: string }> {
    const items = await this.lists.findLocalStdListP('SelectionCurrencies');
    const texts = await Promise.all(items.map(({ i18n_key, value }) => this.text(i18n_key, value)));
    const place = items.findIndex(({ id }) => id === this.me.user()?.currency_id);
    return { all: [...new Set(texts)], own: texts[place] };
  }

  private async text(key: string | null, value: string): Promise<string> {
    return key && this.translation.has(key) ? this.translation.translate(key) : value;
  }
}
