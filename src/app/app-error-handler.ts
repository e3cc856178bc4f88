import { HttpErrorResponse } from '@angular/common/http';
import { inject, Injector, type ErrorHandler } from '@angular/core';
import { LoggerService } from '../core/logger.service';
import { blankSecrets } from '../core/secrets';

const CLOSED_CONNECTION = 'Connection "default" was not found';

/** The last stop of every error that no code caught. The app goes on. */
export class AppErrorHandler implements ErrorHandler {
  private readonly injector = inject(Injector);

  handleError(error: unknown): void {
    // Asked for at each error: the logger's own services may be what failed.
    const logger = this.injector.get(LoggerService);
    const error_object_stringified = JSON.stringify(blankSecrets(error));
    if (error instanceof HttpErrorResponse) {
      const { url, status } = error;
      const params = { section: 'server-error', url, error_status: status, error, error_object_stringified };
      void logger.error('HTTP error intercepted.', params);
      return;
    }
    const { name, message, stack } = (error ?? {}) as Partial<Error>;
    const params = {
      section: 'app-error',
      error_name: name,
      error_message: message,
      error_stack: stack,
      error_object_stringified,
    };
    // A screen asked for rows while no database was open, as during a logout.
    if (String(message).includes(`ConnectionNotFoundError: ${CLOSED_CONNECTION}`)) {
      void logger.debug(CLOSED_CONNECTION, params);
    } else {
      void logger.error('App error intercepted.', params);
    }
  }
}
