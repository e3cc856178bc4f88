import { Injectable } from '@angular/core';
import type { MissingTranslationHandler, MissingTranslationHandlerParams } from '@ngx-translate/core';

const KEY = /^([\w-]+)(\.[\w-]+)+$/;

/**
 * Where a translation key is expected a plain text may stand as well, and is shown as it is. But what begins like a key
 * with a group of the translation file, and has no entry there, is a mistake: the console names it.
 */
@Injectable()
export class MissingText implements MissingTranslationHandler {
  private readonly told = new Set<string>();

  handle({ key, translateService }: MissingTranslationHandlerParams): string {
    const group = KEY.exec(key)?.[1];
    if (group && !this.told.has(key) && translateService.hasTranslationKey(group)) {
      this.told.add(key);
      console.error(`There is no text "${key}".`);
    }
    return key;
  }
}
