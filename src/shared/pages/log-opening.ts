import { inject } from '@angular/core';
import { LoggerService } from '../../core/logger.service';
import { pageVisibility } from '../lists/page-visibility';

/** Notes for support each time the user comes to a screen. `object` names what it lists. For constructors. */
export function logOpening(object: string, message: string): void {
  const logger = inject(LoggerService);
  const log = () => void logger.debug(message, { section: 'flow', object, action: 'open' });
  pageVisibility(log, () => undefined);
}
