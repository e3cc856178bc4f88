/*
 * Checks that the handler names a mistyped key on the console once and lets other texts pass,
 * using a translation service with `TextLookup` as its lookup.
 */
import { provideMissingTranslationHandler, provideTranslateService, TranslateService } from '@ngx-translate/core';
import { afterEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { MissingText } from './missing-text';
import { TextLookup } from './text-lookup';

afterEach(() => vi.restoreAllMocks());

it('reports a key without a text once, and lets plain texts pass', () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const texts = createInjector([
    provideTranslateService({ missingTranslationHandler: provideMissingTranslationHandler(MissingText) }),
    { provide: TranslateService, useClass: TextLookup },
  ]).get(TranslateService);
  texts.setTranslation('en', { accounts: { title: 'Accounts' } });
  texts.setTranslation('nl', { accounts: {} });
  texts.setFallbackLang('en');
  texts.use('nl');

  // The first is found in the English fallback. `acme.com` has the form of a key but no group
  // `acme`, and `accounts` has no dot; the others contain characters that a key cannot have.
  const passing = ['accounts.title', 'Paint Ltd.', 'bert@accounts.nl', 'Accounts. All of them', 'acme.com', 'accounts'];
  expect(passing.map((text) => texts.instant(text))).toEqual(['Accounts', ...passing.slice(1)]);
  expect(error).not.toHaveBeenCalled();
  // The second lookup stays silent because the handler remembers the keys it has reported.
  expect([1, 2].map(() => texts.instant('accounts.titel'))).toEqual(['accounts.titel', 'accounts.titel']);
  expect(error).toHaveBeenCalledExactlyOnceWith('There is no text "accounts.titel".');
});
