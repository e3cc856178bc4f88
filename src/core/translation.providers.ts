import type { EnvironmentProviders, Provider } from '@angular/core';
import { provideMissingTranslationHandler, provideTranslateService, TranslateService } from '@ngx-translate/core';
import { provideTranslateHttpLoader } from '@ngx-translate/http-loader';
import { MissingText } from './missing-text';
import { TextLookup } from './text-lookup';

/** The texts of the app, a file for each language. English stands in for what a language lacks. */
export function translationProviders(): (Provider | EnvironmentProviders)[] {
  return [
    provideTranslateService({
      fallbackLang: 'en',
      // A file that cannot be loaded must fail, or an empty language would replace the one in use.
      loader: provideTranslateHttpLoader({ prefix: './assets/i18n/', suffix: '.json', failOnError: true }),
      missingTranslationHandler: provideMissingTranslationHandler(MissingText),
    }),
    { provide: TranslateService, useClass: TextLookup },
  ];
}
