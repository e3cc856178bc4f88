import { Injectable } from '@angular/core';
import type { MissingTranslationHandler, MissingTranslationHandlerParams } from '@ngx-translate/core';

const KEY = /^([\w-]+)(\.[\w-]+)+$/;

/**
 * Plain texts pass where keys do, and stay as they are. What begins with a group of the texts is a key, though, and one
 * without a text is a mistake that must not go unseen.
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
