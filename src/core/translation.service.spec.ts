import { provideTranslateService, TranslateLoader } from '@ngx-translate/core';
import { BehaviorSubject, defer, of, Subject, throwError } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { platformProviders } from '../../testing/platform';
import { KeyValueStore } from '../platform/key-value-store';
import { DateTimeHelper } from './date-time-helper';
import { LoggerService } from './logger.service';
import { SettingsService } from './settings.service';
import { dayjs } from './time-zone';
import { TranslationService } from './translation.service';

const KEY = 'jane.settings.language';
const jane = { username: 'jane', timezone: 'Asia/Tokyo' };

function setUp(files: Record<string, object | Subject<object>> = {}) {
  const all: typeof files = { en: { hello: 'Hello {{name}}', only: 'English' }, ...files };
  const getTranslation = (code: string) =>
    defer(() => {
      const file = all[code];
      return file instanceof Subject ? file : file ? of(file) : throwError(() => new Error(`no ${code}.json`));
    });
  const injector = createInjector([
    ...platformProviders(),
    provideTranslateService({ loader: { provide: TranslateLoader, useValue: { getTranslation } } }),
    { provide: LoggerService, useValue: { warn: vi.fn(async () => '') } },
  ]);
  return { injector, store: injector.get(KeyValueStore), translation: injector.get(TranslationService) };
}

describe('TranslationService', () => {
  beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => undefined));
  afterEach(() => {
    dayjs.locale('en');
    vi.restoreAllMocks();
  });

  it('writes English at the first login and applies nothing', async () => {
    const { translation, store } = setUp();
    const user$ = new BehaviorSubject<typeof jane | null>(null);
    translation.init(user$);
    user$.next(jane);
    await vi.waitFor(async () => expect(await store.get(KEY)).toBe('en'));
    expect(translation.state.langCode).toBe('en');
    expect(await translation.translate('hello', { name: 'Jane' })).toBe('Hello Jane');
    expect(await translation.translate('no.such.key')).toBe('no.such.key');
  });

  it.each([
    ['cn', 'zh-cn', 'Guten Tag'],
    ['vn', 'vi', 'Guten Tag'],
    ['de', 'de', 'Guten Tag'],
    ['klingon', 'en', 'Hello {{name}}'],
  ])('reads the stored code "%s" as "%s" and leaves it stored', async (stored, code, text) => {
    const file = { hello: 'Guten Tag' };
    const { translation, store } = setUp({ 'zh-cn': file, vi: file, de: file });
    await store.set(KEY, stored);
    const dates = vi.spyOn(translation, 'setLocaleData');
    translation.init(of(jane));
    await vi.waitFor(async () => expect(await translation.translate('hello')).toBe(text));
    // English would seem to be there before, and come into the next test.
    await vi.waitFor(() => expect(dates).toHaveResolved());
    await vi.waitFor(() => expect(translation.state.langCode).toBe(code));
    expect(await translation.translate('only')).toBe('English');
    expect(await store.get(KEY)).toBe(stored);
  });

  it('stores a choice and changes texts and dates together', async () => {
    const { translation, store } = setUp({ 'pt-BR': { hello: 'Olá' } });
    translation.init(of(jane));
    await vi.waitFor(async () => expect(await store.get(KEY)).toBe('en'));
    await translation.changeLanguage('pt-BR');
    expect([await store.get(KEY), translation.state.langCode]).toEqual(['pt-BR', 'pt-BR']);
    const text = DateTimeHelper.formatSqlDateString({ format: 'DDDD', sqlDatetime: '2024-03-04' });
    expect(text).toBe('segunda-feira, 4 de março de 2024');
  });

  it('changes nothing when the file of a language cannot be loaded', async () => {
    const { translation } = setUp({ nl: { hello: 'Hallo' } });
    translation.init(of(jane));
    await translation.updateState('nl');
    await translation.updateState('fr');
    expect([translation.state.langCode, dayjs.locale()]).toEqual(['nl', 'nl']);
    expect(await translation.translate('hello')).toBe('Hallo');
  });

  it('keeps the last choice when an earlier one loads more slowly', async () => {
    const slow = new Subject<object>();
    const { translation } = setUp({ pl: slow, nl: { hello: 'Hallo' } });
    translation.init(of(jane));
    const first = translation.updateState('pl');
    await vi.waitFor(() => expect(slow.observed).toBe(true));
    await translation.updateState('nl');
    slow.next({ hello: 'Cześć' });
    slow.complete();
    await first;
    expect([translation.state.langCode, dayjs.locale()]).toEqual(['nl', 'nl']);
    expect(await translation.translate('hello')).toBe('Hallo');
  });
});

describe('SettingsService', () => {
  it('reads the latest synchronisation of the user and follows it without the store', async () => {
    const { injector, store } = setUp();
    await store.set('jane.synchronization.latestSyncDate', '2024-03-04 07:30:00');
    const settings = injector.get(SettingsService);
    settings.init(of(null, jane));
    const userTimezone = 'Asia/Tokyo';
    await vi.waitFor(() => expect(settings.state).toEqual({ utcLatestSyncDate: '2024-03-04 07:30:00', userTimezone }));
    settings.updateUtcLatestSyncDate('');
    expect(settings.state).toEqual({ utcLatestSyncDate: null, userTimezone });
  });
});
