import { Injectable } from '@angular/core';
import { TranslateService, type StrictTranslation } from '@ngx-translate/core';

/** Plain texts pass where keys do. One that is also the name of a group of texts, such as "accounts", stays a text. */
@Injectable()
export class TextLookup extends TranslateService {
  protected override getParsedResultForKey(
    ...args: Parameters<TranslateService['getParsedResultForKey']>
  ): StrictTranslation {
    const text = super.getParsedResultForKey(...args);
    return typeof text === 'string' ? text : args[0];
  }
}
