import { registerLocaleData } from '@angular/common';
import { inject, Injectable, Injector } from '@angular/core';
import { provideTranslateService, TranslateService, type TranslationObject } from '@ngx-translate/core';
import { filter, firstValueFrom, switchMap, type Observable } from 'rxjs';
import { KeyValueStore } from '../platform/key-value-store';
import { LoggerService } from './logger.service';
import { StateStore } from './state-store';
import { dayjs } from './time-zone';

export interface Language {
  /** Also the name of the translation file. */
  code: string;
  description: string;
  i18nDescription: string;
}

export const LANGUAGES: Record<number, Language> = {
  80001: { code: 'en', description: 'English', i18nDescription: 'English' },
  80002: { code: 'zh-cn', description: '普通话', i18nDescription: 'Mandarin' },
  80003: { code: 'pl', description: 'Polski', i18nDescription: 'Polish' },
  80004: { code: 'Thai', description: 'ภาษาไทย', i18nDescription: 'Thai' },
  80005: { code: 'vi', description: 'Tiếng Việt', i18nDescription: 'Vietnamese' },
  80006: { code: 'nl', description: 'Nederlands', i18nDescription: 'Dutch' },
  80009: { code: 'de', description: 'Deutsch', i18nDescription: 'German' },
  80010: { code: 'fr', description: 'Français', i18nDescription: 'French' },
  80020: { code: 'hu', description: 'Magyar', i18nDescription: 'Hungarian' },
  80028: { code: 'pt-BR', description: 'Português (Brasil)', i18nDescription: 'Portuguese (Brazil)' },
  80034: { code: 'tr', description: 'Türkçe', i18nDescription: 'Turkish' },
};

interface LocaleEntry {
  /** Under which the framework knows the locale data. */
  id: string;
  /** Under which the date library knows the language. */
  dates: string;
  load(): Promise<[{ default: unknown }, unknown]>;
}

/** Only the language in use is loaded. */
export const localeConfig: Record<string, LocaleEntry> = {
  en: { id: 'en-US', dates: 'en', load: () => both(import('@angular/common/locales/en'), null) },
  'zh-cn': {
    id: 'cn',
    dates: 'zh-cn',
    load: () => both(import('@angular/common/locales/zh'), import('dayjs/locale/zh-cn')),
  },
  pl: { id: 'pl', dates: 'pl', load: () => both(import('@angular/common/locales/pl'), import('dayjs/locale/pl')) },
  Thai: { id: 'th', dates: 'th', load: () => both(import('@angular/common/locales/th'), import('dayjs/locale/th')) },
  vi: { id: 'vi', dates: 'vi', load: () => both(import('@angular/common/locales/vi'), import('dayjs/locale/vi')) },
  nl: { id: 'nl-NL', dates: 'nl', load: () => both(import('@angular/common/locales/nl'), import('dayjs/locale/nl')) },
  de: { id: 'de-DE', dates: 'de', load: () => both(import('@angular/common/locales/de'), import('dayjs/locale/de')) },
  fr: { id: 'fr-FR', dates: 'fr', load: () => both(import('@angular/common/locales/fr'), import('dayjs/locale/fr')) },
  hu: { id: 'hu-HU', dates: 'hu', load: () => both(import('@angular/common/locales/hu'), import('dayjs/locale/hu')) },
  'pt-BR': {
    id: 'pt',
    dates: 'pt-br',
    load: () => both(import('@angular/common/locales/pt'), import('dayjs/locale/pt-br')),
  },
  tr: { id: 'tr', dates: 'tr', load: () => both(import('@angular/common/locales/tr'), import('dayjs/locale/tr')) },
};

const both = (data: Promise<{ default: unknown }>, dates: Promise<unknown> | null) => Promise.all([data, dates]);

/** Earlier versions stored these under other codes. */
const STORED_CODES: Record<string, string> = { cn: 'zh-cn', vn: 'vi' };
const DEFAULT_CODE = 'en';

export interface TranslationState {
  langCode: string;
  languages: Record<string, Language>;
}

/** The language that the logged user has chosen, and the texts in it. */
@Injectable({ providedIn: 'root' })
export class TranslationService extends StateStore<TranslationState> {
  private readonly store = inject(KeyValueStore);
  private readonly logger = inject(LoggerService);
  private readonly texts = inject(TranslateService, { optional: true }) ?? withoutTexts(inject(Injector));
  /** The last language asked for: a slower file of an earlier choice must not come after it. */
  private wanted = DEFAULT_CODE;
  private readonly added = new Set<string>();

  readonly data$ = this.state$;
  readonly selectedLangCode$ = this.select((state) => state.langCode);
  readonly languages$ = this.select((state) => state.languages);
  langCodeStorageKey = '';

  constructor() {
    const languages = Object.values(LANGUAGES).map((language) => [language.code, language]);
    super({ langCode: DEFAULT_CODE, languages: Object.fromEntries(languages) });
  }

  init(user$: Observable<{ username: string } | null | undefined>): void {
    this.texts.addLangs(Object.keys(this.state.languages));
    this.texts.setFallbackLang(DEFAULT_CODE);
    user$
      .pipe(
        filter((user) => !!user),
        switchMap((user) => this.restoreLanguage(user.username)),
      )
      .subscribe();
  }

  /** The text of a key in the current language, else in English, else the key. */
  async translate(key: string, parameters?: object): Promise<string> {
    try {
      return await firstValueFrom(this.texts.get(key, parameters));
    } catch {
      // A language file failed while the key waited for it.
      return this.texts.instant(key, parameters);
    }
  }

  /** Whether there is such a text; in English is enough. */
  has(key: string): boolean {
    return this.texts.hasTranslationKey(key);
  }

  /** Texts by their keys, in place of those that neither the language in use nor English has. */
  addTexts(texts: Record<string, string>): void {
    const missing = Object.entries(texts).filter(([key]) => this.added.has(key) || !this.has(key));
    if (!missing.length) return;
    const groups: TranslationObject = {};
    for (const [key, text] of missing) {
      this.added.add(key);
      const names = key.split('.');
      const last = names.pop()!;
      names.reduce((group, name) => (group[name] ??= {}) as TranslationObject, groups)[last] = text;
    }
    this.texts.setTranslation(DEFAULT_CODE, groups, true);
  }

  async changeLanguage(code: string): Promise<void> {
    if (this.langCodeStorageKey) await this.store.set(this.langCodeStorageKey, code);
    await this.updateState(code);
  }

  /** Changes the texts and the dates together, or neither when a file cannot be loaded. */
  async updateState(code: string): Promise<void> {
    this.wanted = code in localeConfig ? code : DEFAULT_CODE;
    const language = this.wanted;
    try {
      await localeConfig[language].load();
      if (language !== this.wanted) return;
      await firstValueFrom(this.texts.use(language));
      if (language !== this.wanted) return;
      await this.setLocaleData(language);
      this.setState({ langCode: language });
    } catch (error) {
      void this.logger.warn('The language could not be loaded.', { section: 'translation', language, error });
    }
  }

  async setLocaleData(code: string): Promise<void> {
    const { id, dates, load } = localeConfig[code];
    const [data] = await load();
    registerLocaleData(data.default, id);
    dayjs.locale(dates);
  }

  private async restoreLanguage(username: string): Promise<void> {
    this.langCodeStorageKey = `${username}.settings.language`;
    try {
      const stored = await this.store.get<string>(this.langCodeStorageKey);
      if (stored) await this.updateState(STORED_CODES[stored] ?? stored);
      else await this.store.set(this.langCodeStorageKey, DEFAULT_CODE);
    } catch (error) {
      void this.logger.warn('The chosen language could not be read.', { section: 'translation', error });
    }
  }
}

/** A service can be used without the app's texts, as in its tests: then the keys stand for them. */
function withoutTexts(parent: Injector): TranslateService {
  return Injector.create({ parent, providers: [provideTranslateService()] }).get(TranslateService);
}
