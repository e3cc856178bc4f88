import { inject, InjectionToken, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';
import { localeConfig, TranslationService } from '../../core/translation.service';

/**
 * The language in use as the browser's own formatters take it. When it changes, the date library has changed already, so
 * that whatever follows this signal writes its dates in the new language.
 */
export const LANGUAGE_TAG = new InjectionToken<Signal<string>>('language tag', {
  providedIn: 'root',
  factory: () => {
    const tags$ = inject(TranslationService).selectedLangCode$.pipe(map((code) => localeConfig[code].dates));
    return toSignal(tags$, { requireSync: true, manualCleanup: true });
  },
});
