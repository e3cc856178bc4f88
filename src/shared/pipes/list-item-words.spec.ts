/*
 * Tests `ListItemWords` by reading one record in English and then in German, with the texts of
 * both languages held in memory. The same record serves both times, so the second reading also
 * shows that its own values were not overwritten.
 */
import { provideTranslateService, TranslateLoader } from '@ngx-translate/core';
import { of } from 'rxjs';
import { afterEach, expect, it } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { platformProviders } from '../../../testing/platform';
import { dayjs } from '../../core/time-zone';
import { TranslationService } from '../../core/translation.service';
import { ListItemWords } from './list-item-words';

/**
 * The English text differs from the record's "Open", so that a translation into English would be
 * noticed. Neither language has a text for the grocer, who therefore keeps his word in both.
 */
const FILES: Record<string, object> = {
  en: { stdlistitems: { status: { open: 'Draft' } } },
  de: { stdlistitems: { status: { open: 'Entwurf' } } },
};

class Account {
  status_value = 'Open';
  status_i18n_key = 'stdlistitems.status.open';
  subtype_value = 'Grocer';
  subtype_i18n_key = 'stdlistitems.subtype.grocer';
  total_value = 12;
  /**
   * Stays "Open, 12" in German too: the getter runs on the record itself, not on the proxy, and so
   * reads the untranslated value.
   */
  get label() {
    return `${this.status_value}, ${this.total_value}`;
  }
}

afterEach(() => void dayjs.locale('en'));

it('puts what a record names from standard lists into the language of the user', async () => {
  const getTranslation = (code: string) => of(FILES[code]);
  const injector = createInjector([
    ...platformProviders(),
    provideTranslateService({ fallbackLang: 'en', loader: { provide: TranslateLoader, useValue: { getTranslation } } }),
  ]);
  const words = injector.get(ListItemWords);
  const account = new Account();
  // Calls `in` anew each time, since the language at that moment decides between the plain record
  // and a proxy.
  const shown = () => {
    const { status_value, subtype_value, total_value, label } = words.in(account);
    return [
      status_value,
      subtype_value,
      total_value,
      label,
      words.in({ value: 'Open', i18n_key: account.status_i18n_key }).value,
    ];
  };
  // The English of the back end stays as it is, also where other screens say it differently.
  expect(shown()).toEqual(['Open', 'Grocer', 12, 'Open, 12', 'Open']);
  await injector.get(TranslationService).changeLanguage('de');
  expect(shown()).toEqual(['Entwurf', 'Grocer', 12, 'Open, 12', 'Entwurf']);
});
