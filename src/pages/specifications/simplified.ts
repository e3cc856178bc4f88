import type { CurrentUser } from '../../session/current-user';

/**
 * Some countries keep surfaces simple: one painting system, of which they see the make-up, and nothing before it.
 */
export const isSimplified = ({ user }: Pick<CurrentUser, 'user'>): boolean => !!user()?.hasRoles('GB_DEFAULT');
