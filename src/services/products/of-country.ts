import type { User } from '../../database/entities/users/user';
import { and, rule, type RemoteQuery } from '../../sync/remote-query';

/**
 * The rule for links between records, which have no country of their own: the linked record's owner has to be of the
 * user's country.
 */
export function ofCountry(relation: string, table: string, { country_id }: User): RemoteQuery {
  const field = `${relation}.owner.country_id`;
  const inCountry = { ...rule(field, 'equal', country_id), id: 'country_id', input: 'select' as const };
  const owner = { ...and(inCountry), relation: { name: 'owner', table: 'users' } };
  return and({ ...and(owner), relation: { name: relation, table } });
}
