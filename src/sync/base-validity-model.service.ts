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
 * Base of the services of catalogue-like tables, whose rows hold for a time. Local reads and counts see only what is
 * offered today, as pickers need it; writes and the synchronisation see all. What a record names is joined to it instead.
 */
export abstract class BaseValidityModelService<
  Entity extends ValidityPeriodEntity,
> extends BaseRemoteModelService<Entity> {
  /** The rows that can be chosen for new work: by default those valid today. */
  async offered(): Promise<WhereGroup> {
    return validToday();
  }

  override async findLocalWhereP(query: WhereQuery, relations: JoinRelation[] = []): Promise<Entity[]> {
    return super.findLocalWhereP(await this.andOffered(query), relations);
  }

  /** Counts only what a list of the same query shows. */
  override async countWhereP(query: WhereQuery | null = null, relations: JoinRelation[] = []): Promise<number> {
    return super.countWhereP(await this.andOffered(query ?? { condition: 'AND', rules: [] }), relations);
  }

  override async findLocalP(
    where: WhereObject | Condition = { deleted_at: null },
    relations: JoinRelation[] = [],
    selection: string[] = [],
  ): Promise<Entity[]> {
    return super.findLocalP(await this.conditionWithOffered(where, relations), relations, selection);
  }

  override async findOneLocalP(
    where: WhereObject | Condition = { deleted_at: null },
    relations: JoinRelation[] = [],
  ): Promise<Entity | null> {
    return super.findOneLocalP(await this.conditionWithOffered(where, relations), relations);
  }

  private async andOffered({ condition, rules, ...rest }: WhereQuery): Promise<WhereQuery> {
    return { ...rest, condition: 'AND', rules: [{ condition, rules }, await this.offered()] };
  }

  private async conditionWithOffered(where: WhereObject | Condition, relations: JoinRelation[]): Promise<Condition> {
    const scope = this.getRepository().scope(relations);
    const isCondition = typeof where['sql'] === 'string';
    const asked = isCondition ? (where as Condition) : objectCondition(scope, where as WhereObject);
    const offered = whereCondition(scope, await this.offered());
    return { sql: `(${asked.sql}) AND ${offered.sql}`, values: [...asked.values, ...offered.values] };
  }
}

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
