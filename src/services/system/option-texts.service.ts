import { inject, Injectable } from '@angular/core';
import { filter } from 'rxjs';
import { LoggerService } from '../../core/logger.service';
import { TranslationService } from '../../core/translation.service';
import { DatabaseService } from '../../database/database.service';
import { ViewUpdateService } from '../../database/view-update.service';

/**
 * The back end may get options of its standard lists at any time. Until the app has translations for them, they are
 * called what the back end calls them.
 */
@Injectable({ providedIn: 'root' })
export class OptionTexts {
  private readonly databaseService = inject(DatabaseService);
  private readonly logger = inject(LoggerService);
  private readonly translation = inject(TranslationService);

  constructor() {
    inject(ViewUpdateService)
      .uuidsMap$.pipe(filter((written) => Object.values(written).includes('std_list_items')))
      .subscribe(() => void this.load());
  }

  async load(): Promise<void> {
    try {
      // Without letters from a to z or digits, options have no key of their own, and two may share one.
      const texts = await this.databaseService.rows({
        sql:
          "SELECT i18n_key, min(value) FROM std_list_items WHERE i18n_key LIKE 'stdlistitems.%_._%' " +
          'GROUP BY i18n_key HAVING count(DISTINCT lower(value)) = 1',
      });
      // A file of texts that is still on its way would replace them.
      await this.translation.translate('common.na');
      this.translation.addTexts(Object.fromEntries(texts));
    } catch (error) {
      void this.logger.warn('The names of the options could not be read.', { section: 'translation', error });
    }
  }
}
