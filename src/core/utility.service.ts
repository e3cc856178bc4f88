import { inject, Injectable } from '@angular/core';
import { clock } from './clock';
import { CustomToastService, type CustomToastOptions } from './custom-toast.service';
import { DateTimeHelper } from './date-time-helper';
import { environment } from './environment';
import { FULL_DEVICE, isDeviceFull } from './full-device';
import { LoggerService } from './logger.service';
import { NoticesService, type LoadingIndicator } from './notices.service';
import { blankSecrets } from './secrets';
import { isTimeZone, toZone } from './time-zone';
import { TranslationService } from './translation.service';

const GENERAL_ERROR = 'message.error.general';
const CLOSED_CONNECTION = 'Connection "default" was not found';

export interface I18nToastOptions extends Omit<CustomToastOptions, 'message'> {
  key: string;
  parameters?: object;
  /** The notices that this one makes untrue, as `endNotices` takes them. */
  ends?: unknown[];
}

export interface ErrorToastOptions {
  logId?: string;
  syncId?: string | null;
  /** Parameters of the heading. */
  params?: object;
  /**
   * What could not be done, such as a form or the key of a record. Another failure with the same heading there takes the
   * place of the notice that still stands, and keeps its log ids. Without a place the heading says it all.
   */
  place?: unknown;
}

/** What screens and services tell the user, always through translation keys. */
@Injectable({ providedIn: 'root' })
export class UtilityService {
  private readonly translation = inject(TranslationService);
  private readonly logger = inject(LoggerService);
  private readonly toasts = inject(CustomToastService);
  private readonly notices = inject(NoticesService);

  /**
   * The caller closes the indicator that it is given. It is translated where it shows: when the app starts, the user's
   * language comes a moment later.
   */
  async presentI18nLoadingP(key: string): Promise<LoadingIndicator> {
    return this.notices.showLoading(key);
  }

  presentI18nToast({ key, parameters = {}, ends = [], ...options }: I18nToastOptions): void {
    void this.translation.translate(key, parameters).then((message) => {
      this.endNotices(ends);
      this.toasts.createToast({ ...options, key, message });
    });
  }

  /** Removes notices of every kind whose cause has gone: by their keys or places. */
  endNotices(causes: readonly unknown[]): void {
    for (const cause of causes) this.toasts.end(cause);
    this.notices.endErrors(causes);
  }

  async presentErrorToast({ key = GENERAL_ERROR, options = {} }: { key?: string; options?: ErrorToastOptions } = {}) {
    const { logId, syncId, params, place = key } = options;
    const timestamp = new Date(clock.now()).toISOString();
    const [heading, ...labels] = await Promise.all([
      this.translation.translate(key, params),
      ...['errorId', 'syncId', 'timestamp'].map((label) => this.translation.translate(`message.error.${label}`)),
    ]);
    const earlier = this.notices.errors().find((notice) => notice.heading === heading && notice.place === place);
    const logIds = [...(earlier?.logIds ?? []), ...(logId ? [logId] : [])];
    const values = [logIds.join(', '), syncId, timestamp];
    const lines = labels.map((label, index) => ({ label, value: values[index] ?? '' })).filter(({ value }) => value);
    this.notices.showError({ key, heading, place, logIds, lines }, earlier);
  }

  /**
   * Logs the error, tells the user its log id, and gives the error back to be passed on. With a `place` of its own the
   * notice can be ended by `endNotices` as soon as the same thing has worked.
   */
  async handleError<Failure>(
    error: Failure,
    section = 'app-error',
    key = GENERAL_ERROR,
    place: unknown = section,
  ): Promise<Failure> {
    const details = (error ?? {}) as { name?: unknown; message?: unknown; stack?: unknown; code?: unknown };
    const { name, message, stack, code } = details;
    if (code === 'closed' || String(message).includes(`ConnectionNotFoundError: ${CLOSED_CONNECTION}`)) {
      // Work that was under way when the user logged out: nobody is there to be told.
      await this.logger.warn(CLOSED_CONNECTION, {
        section: 'app-error',
        error_name: name,
        error_message: message,
        error_stack: stack,
        error_object_stringified: String(error),
      });
      return error;
    }
    const logId = await this.logger.error('Something went wrong.', {
      section,
      stack,
      error_object_stringified: JSON.stringify(blankSecrets(error)),
    });
    void this.presentErrorToast({ key: isDeviceFull(error) ? FULL_DEVICE : key, options: { logId, place } });
    return error;
  }

  /** Without a date it converts the current time, and without a known zone into that of the user. */
  convertFromUTCToTimezone({ utcDate, timeZone }: { utcDate?: string | null; timeZone?: string | null }): string {
    const utcDateTimeString = utcDate || DateTimeHelper.utcSqlDateTimeString();
    if (!isTimeZone(timeZone)) return DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString });
    return toZone(utcDateTimeString, timeZone).format(environment.datetime.defaultFormat);
  }
}
