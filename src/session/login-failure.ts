import { FULL_DEVICE, isDeviceFull } from '../core/full-device';
import { HttpFailure } from '../platform/native-http';

/** The authentication service answered, but gave no token. */
export class LoginRefused extends Error {}

export const NO_ACCESS = 'authentication.message.info.noAccess';
/** What a login may be answered with. The next answer makes it untrue. */
export const LOGIN_FAILURES = [
  NO_ACCESS,
  ...['unsuccessfulLogin', 'unavailable', 'offline'].map((reason) => `authentication.message.error.${reason}`),
];
const REFUSED = [400, 401, 403, 422];

/** What the user is told: check the input, check the connection, or try again later. */
export function loginFailureKey(error: unknown, online: boolean): string {
  // The token could not be kept.
  if (isDeviceFull(error)) return FULL_DEVICE;
  const refused = error instanceof LoginRefused || (error instanceof HttpFailure && REFUSED.includes(error.status));
  const reason = refused ? 'unsuccessfulLogin' : online ? 'unavailable' : 'offline';
  return `authentication.message.error.${reason}`;
}
