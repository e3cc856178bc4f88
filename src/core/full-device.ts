/** Translation key of what the user reads: only he can make room. */
export const FULL_DEVICE = 'database.message.error.full';

/** Whether the database or the device's store of small values had no room left. */
export function isDeviceFull(error: unknown): boolean {
  const { code, name } = (error ?? {}) as { code?: unknown; name?: unknown };
  return code === 'full' || name === 'QuotaExceededError';
}
