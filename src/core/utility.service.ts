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
  /** The keys of notices that this one makes untrue. */
  ends?: string[];
}

export interface ErrorToastOptions {
  logId?: string;
  syncId?: string | null;
  /** Parameters of the heading. */
  params?: object;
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
      this.endNotices(...ends);
      this.toasts.createToast({ ...options, key, message });
    });
  }

  /** Removes notices of every kind whose cause has gone. */
  endNotices(...keys: string[]): void {
    for (const key of keys) this.toasts.end(key);
    this.notices.endErrors(...keys);
  }

  async presentErrorToast({ key = GENERAL_ERROR, options = {} }: { key?: string; options?: ErrorToastOptions } = {}) {
    const line = async (label: string, value: string | null | undefined) =>
      value ? [{ label: await this.translation.translate(`message.error.${label}`), value }] : [];
    this.notices.showError({
      key,
      heading: await this.translation.translate(key, options.params),
      lines: [
        ...(await line('errorId', options.logId)),
        ...(await line('syncId', options.syncId)),
        ...(await line('timestamp', new Date(clock.now()).toISOString())),
      ],
    });
  }

  /** Logs the error, tells the user its log id, and gives the error back to be passed on. */
  async handleError<Failure>(error: Failure, section = 'app-error', key = GENERAL_ERROR): Promise<Failure> {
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
    void this.presentErrorToast({ key: isDeviceFull(error) ? FULL_DEVICE : key, options: { logId } });
    return error;
  }

  /** Without a date it converts the current time, without a known zone into the one that all local times have. */
  convertFromUTCToTimezone({ utcDate, timeZone }: { utcDate?: string | null; timeZone?: string | null }): string {
    const utcDateTimeString = utcDate || DateTimeHelper.utcSqlDateTimeString();
    if (!isTimeZone(timeZone)) return DateTimeHelper.fromUtcToLocalSqlDateTimeString({ utcDateTimeString });
    return toZone(utcDateTimeString, timeZone).format(environment.datetime.defaultFormat);
  }
}
