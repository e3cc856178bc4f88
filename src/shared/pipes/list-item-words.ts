import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { LANGUAGE_TAG } from './language-tag';

const VALUE = /^(.+_)?value$/;

/**
 * Records name the items of standard lists in the back end's words, which are English. In other languages the app's own
 * texts stand for them.
 */
@Injectable({ providedIn: 'root' })
export class ListItemWords {
  private readonly language = inject(LANGUAGE_TAG);
  private readonly texts = inject(TranslateService);

  /** The record to be shown: `status_value` is in the user's language. An item that the app does not know stays. */
  in<Row extends object>(row: Row): Row {
    if (this.isTheirs()) return row;
    return new Proxy(row, { get: (_, name) => this.word(row, name) ?? Reflect.get(row, name) });
  }

  /** Whether the user reads what the back end writes. */
  isTheirs(): boolean {
    return this.language() === 'en';
  }

  private word(row: object, name: string | symbol): string | undefined {
    const prefix = typeof name === 'string' && VALUE.exec(name);
    const key: unknown = prefix && Reflect.get(row, `${prefix[1] ?? ''}i18n_key`);
    return typeof key === 'string' && this.texts.hasTranslationKey(key)
      ? (this.texts.instant(key) as string)
      : undefined;
  }
}
