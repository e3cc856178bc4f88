import { Injectable } from '@angular/core';
import { TranslateService, type StrictTranslation } from '@ngx-translate/core';

/**
 * Where a translation key is expected a plain text may stand as well, and is shown as it is: also one like "accounts",
 * which names a whole group of the translation file.
 */
@Injectable()
export class TextLookup extends TranslateService {
  protected override getParsedResultForKey(
    ...args: Parameters<TranslateService['getParsedResultForKey']>
  ): StrictTranslation {
    const text = super.getParsedResultForKey(...args);
    return typeof text === 'string' ? text : args[0];
  }
}
