/*
 * Runs the utility service with the notice, toast and translation services behind it, and replaces
 * only the logger, the clock and the loading of texts. Before each test a new injector is built,
 * so notices and toasts start empty, while the two logger mocks are shared and merely cleared.
 * What a test triggers is read back from the list of toasts, from the signals of the notices
 * service or from the calls of the mocks. Toasts and the notices of handled errors appear after
 * the call that causes them, so those tests poll with `vi.waitFor`.
 */
import { provideTranslateService, TranslateLoader } from '@ngx-translate/core';
import { of } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createInjector } from '../../testing/injector';
import { platformProviders } from '../../testing/platform';
import english from '../../public/assets/i18n/en.json';
import { clock } from './clock';
import { CustomToastService, type CustomToast } from './custom-toast.service';
import { LoggerService } from './logger.service';
import { NoticesService } from './notices.service';
import { UtilityService } from './utility.service';

describe('UtilityService', () => {
  let utility: UtilityService;
  let notices: NoticesService;
  let toasts: CustomToast[];
  // The resolved value plays the log id, which `handleError` shows as the first line of its
  // notice.
  const error = vi.fn(async (_message: string, _parameters: Record<string, unknown>) => '0a1b2c3d');
  const warn = vi.fn(async (_message: string, _parameters: Record<string, unknown>) => '4e5f6a7b');

  beforeEach(() => {
    vi.clearAllMocks();
    // Every language gets the app's real English file, so the expected texts below change with it.
    const loader = { provide: TranslateLoader, useValue: { getTranslation: () => of(english) } };
    const injector = createInjector([
      ...platformProviders(),
      provideTranslateService({ fallbackLang: 'en', loader }),
      { provide: LoggerService, useValue: { error, warn } },
    ]);
    utility = injector.get(UtilityService);
    notices = injector.get(NoticesService);
    toasts = [];
    injector.get(CustomToastService).activeToasts$.subscribe((toast) => toasts.push(toast));
    // Noon UTC on 15 January 2024 is the timestamp of error notices and the current time of a
    // conversion without a date.
    vi.spyOn(clock, 'now').mockReturnValue(Date.UTC(2024, 0, 15, 12));
  });
  afterEach(() => vi.restoreAllMocks());

  it('translates a short notice and fills in its defaults', async () => {
    const buttons = [{ label: 'buttons.hideToast', onClickFunction: () => undefined }];
    utility.presentI18nToast({ key: 'deleteObjects.deleteStatus', parameters: { current: 2, total: 9 } });
    // A duration of 0 counts as none and becomes 5000, whereas `false` for the default button is
    // kept.
    utility.presentI18nToast({ key: 'log.label', color: 'danger', duration: 0, showDefaultButton: false, buttons });
    await vi.waitFor(() => expect(toasts).toHaveLength(2));
    expect(toasts).toEqual([
      {
        key: 'deleteObjects.deleteStatus',
        message: 'Checking model 2 of 9',
        color: 'success',
        duration: 5000,
        showDefaultButton: true,
      },
      { key: 'log.label', message: 'Log', color: 'danger', duration: 5000, showDefaultButton: false, buttons },
    ]);
  });

  it('closes exactly the loading indicator that it gave', async () => {
    const first = await utility.presentI18nLoadingP('message.info.loading');
    const second = await utility.presentI18nLoadingP('message.info.loading');
    first.dismiss();
    // Both indicators have the same key, so a second dismissal that went by key would close the
    // other one.
    first.dismiss();
    expect(notices.loading()).toEqual([second]);
    expect(second.message).toBe('message.info.loading');
  });

  it('shows the lines of an error notice that it knows, until it is dismissed', async () => {
    await utility.presentErrorToast({
      key: 'specifications.message.info.specificationApproved',
      options: { logId: '0a1b2c3d', syncId: 'sync-1', params: { id: 7 } },
    });
    // Without a key the general heading is used, so this notice stands beside the first; without a
    // sync id that line is left out.
    await utility.presentErrorToast({ options: { logId: '0a1b2c3d' } });
    const [first, second] = notices.errors();
    expect(first.heading).toBe('Specification 7 has been approved.');
    expect(first.lines).toEqual([
      { label: 'Error ID', value: '0a1b2c3d' },
      { label: 'Sync ID', value: 'sync-1' },
      { label: 'Timestamp', value: '2024-01-15T12:00:00.000Z' },
    ]);
    expect(second.lines.map(({ label }) => label)).toEqual(['Error ID', 'Timestamp']);
    first.dismiss();
    expect(notices.errors()).toEqual([second]);
  });

  it('tells of the same place once that it failed, whatever the errors, until that has worked', async () => {
    // Places are compared by identity: the other `{}` further down is a different place, though it
    // looks equal.
    const form = {};
    const fail = (message: string, place: object, key?: string) =>
      utility.handleError(new Error(message), 'form', key, place);
    const told = () => notices.errors().map(({ lines }) => lines[0].value);
    for (const message of ['HTTP 500', 'Connection lost']) {
      error.mockResolvedValueOnce(message);
      await fail(message, form);
    }
    await vi.waitFor(() => expect(told()).toEqual(['HTTP 500, Connection lost']));
    // Neither joins the standing notice: the first has another place, the second another heading.
    // Ending `form` then removes two of the three.
    await Promise.all([fail('Locked', {}), fail('Locked', form, 'orders.notSaved')]);
    await vi.waitFor(() => expect(told()).toEqual(['HTTP 500, Connection lost', '0a1b2c3d', '0a1b2c3d']));
    utility.endNotices([form]);
    expect(told()).toEqual(['0a1b2c3d']);
  });

  it('logs an error without its secrets, tells its log id and gives it back', async () => {
    // The error is its own cause, a cycle on which a bare `JSON.stringify` would throw.
    const failure = Object.assign(new Error('Broken'), { request: { password: 's3cret' }, cause: {} });
    failure.cause = failure;
    expect(await utility.handleError(failure, 'orders')).toBe(failure);
    const [message, parameters] = error.mock.calls[0];
    expect([message, parameters['section'], parameters['stack']]).toEqual([
      'Something went wrong.',
      'orders',
      failure.stack,
    ]);
    expect(JSON.parse(String(parameters['error_object_stringified']))).toMatchObject({
      message: 'Broken',
      request: { password: '' },
      cause: '[Circular]',
    });
    await vi.waitFor(() => expect(notices.errors()).toHaveLength(1));
    expect(notices.errors()[0].lines[0].value).toBe('0a1b2c3d');
  });

  // The first is recognised by its message, the second by its code alone.
  it.each([
    new Error('ConnectionNotFoundError: Connection "default" was not found.'),
    Object.assign(new Error('The database is closed.'), { code: 'closed' }),
  ])('tells the user nothing about work that outlived the database: %s', async (failure) => {
    expect(await utility.handleError(failure, 'orders')).toBe(failure);
    expect(warn.mock.calls[0]).toMatchObject(['Connection "default" was not found', { section: 'app-error' }]);
    // No waiting is needed, since this branch returns before it starts a notice.
    expect([error.mock.calls.length, notices.errors().length]).toEqual([0, 0]);
  });

  // Either the code or the name is enough, and the full-device heading replaces the key that the
  // caller passed.
  it.each([{ code: 'full' }, { name: 'QuotaExceededError' }])('says that the device is full: %j', async (failure) => {
    await utility.handleError(failure, 'orders', 'orders.notSaved');
    await vi.waitFor(() => expect(notices.errors()[0]?.heading).toContain('no room left'));
  });

  // Reading properties of `undefined` or `null` would throw, so `handleError` falls back to an
  // empty object for them.
  it.each([undefined, null, 'a text', { status: 500 }])('handles whatever was thrown: %j', async (failure) => {
    expect(await utility.handleError(failure)).toBe(failure);
    expect(error).toHaveBeenCalledTimes(1);
  });

  // Amsterdam is one hour ahead of UTC in January and two in July, so noon becomes 13:00 or 14:00.
  it.each([
    ['2024-01-15 12:00:00', '2024-01-15 13:00:00'],
    ['2024-07-15 12:00:00', '2024-07-15 14:00:00'],
    [undefined, '2024-01-15 13:00:00'],
  ])("converts %s into the user's zone", (utcDate, local) => {
    expect(utility.convertFromUTCToTimezone({ utcDate, timeZone: 'Europe/Amsterdam' })).toBe(local);
  });
});
