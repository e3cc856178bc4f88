import type { User } from '../../database/entities/users/user';

/** In these countries a visit says what it is about. */
export const needsActivityTypes = (user: User | null): boolean => !!user?.hasRoles(['BE_DEFAULT', 'NL_DEFAULT']);
