import { DateTimeHelper } from '../core/date-time-helper';
import type { ValidityPeriodEntity } from '../database/entity';
import {
  objectCondition,
  whereCondition,
  type Condition,
  type JoinRelation,
  type WhereGroup,
  type WhereObject,
  type WhereQuery,
} from '../database/where-query';
import { BaseRemoteModelService } from './base-remote-model.service';

/**
 * Base of the services of catalogue-like tables, whose rows hold for a time. Local reads and counts see only those
 * valid today; writes and the synchronisation see all.
 */
export abstract class BaseValidityModelService<
  Entity extends ValidityPeriodEntity,
> extends BaseRemoteModelService<Entity> {
  override findLocalWhereP(query: WhereQuery, relations: JoinRelation[] = []): Promise<Entity[]> {
    return super.findLocalWhereP(whereValid(query), relations);
  }

  /** Counts only what a list of the same query shows: rows that are valid today. */
  override countWhereP(query: WhereQuery | null = null, relations: JoinRelation[] = []): Promise<number> {
    return super.countWhereP(whereValid(query ?? { condition: 'AND', rules: [] }), relations);
  }

  override findLocalP(
    where: WhereObject | Condition = { deleted_at: null },
    relations: JoinRelation[] = [],
    selection: string[] = [],
  ): Promise<Entity[]> {
    return super.findLocalP(this.andValid(where, relations), relations, selection);
  }

  override findOneLocalP(
    where: WhereObject | Condition = { deleted_at: null },
    relations: JoinRelation[] = [],
  ): Promise<Entity | null> {
    return super.findOneLocalP(this.andValid(where, relations), relations);
  }

  private andValid(where: WhereObject | Condition, relations: JoinRelation[]): Condition {
    const scope = this.getRepository().scope(relations);
    const isCondition = typeof where['sql'] === 'string';
    const asked = isCondition ? (where as Condition) : objectCondition(scope, where as WhereObject);
    const valid = whereCondition(scope, validToday());
    return { sql: `(${asked.sql}) AND ${valid.sql}`, values: [...asked.values, ...valid.values] };
  }
}

const whereValid = ({ condition, rules, ...rest }: WhereQuery): WhereQuery => ({
  ...rest,
  condition: 'AND',
  rules: [{ condition, rules }, validToday()],
});

/**
 * An empty date is open. The dates may have a time, which does not count: a row is valid for whole days. `joined` is the
 * alias of a joined table whose rows are asked about instead.
 */
export function validToday(joined = ''): WhereGroup {
  const today = DateTimeHelper.utcSqlDateString();
  const tomorrow = DateTimeHelper.addSeconds(`${today} 00:00:00`, 24 * 60 * 60).slice(0, 10);
  const [from, to] = ['valid_from', 'valid_to'].map((name) => (joined ? `${joined}.${name}` : name));
  const open = (property: string) => ({ property, operator: '=', value: null });
  return {
    condition: 'AND',
    rules: [
      { condition: 'OR', rules: [open(from), { property: from, operator: '<', value: tomorrow }] },
      {
        condition: 'OR',
        rules: [open(to), { property: to, operator: '=', value: '' }, { property: to, operator: '>=', value: today }],
      },
    ],
  };
}
