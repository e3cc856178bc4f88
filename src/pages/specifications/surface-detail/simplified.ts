import type { CurrentUser } from '../../../session/current-user';

/**
 * Some countries fill in a surface in a simple form: one painting system, of which they see the make-up, and nothing
 * before it. What else is stored of a surface they see on its card.
 */
export const isSimplified = ({ user }: Pick<CurrentUser, 'user'>): boolean => !!user()?.hasRoles('GB_DEFAULT');
