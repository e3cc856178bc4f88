import { Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { AssortmentPlan } from '../../database/entities/accounts/assortment-plan';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { and, changedSince, or, rule, type RemoteQuery } from '../../sync/remote-query';
import { LOCAL_ACCOUNTS } from './local-accounts';

/** The standard-list item of January; those of the other months follow it. */
const JANUARY = 3500001;

@Injectable({ providedIn: 'root' })
export class AssortmentPlanService extends BaseRemoteModelService<AssortmentPlan> {
  readonly modelType = AssortmentPlan;
  readonly tableAlias = 'assortment_plan';
  readonly modelApiPath = 'assortment-plans';
  readonly modelStorageKey = 'assortment-plans';
  override readonly limit: number = 200;

  protected override parents(): ParentRows | undefined {
    return LOCAL_ACCOUNTS;
  }

  protected override window(since: string): RemoteQuery {
    return changedSince(since);
  }

  /** Whether the plan has what it cannot be saved without. */
  validate(plan: Partial<AssortmentPlan>): boolean {
    return !!plan.unit_type_id;
  }

  /** The standard-list id of a month, which counts from 0. */
  getMonthId(monthIndex: number): number {
    return JANUARY + Math.min(Math.max(monthIndex, 0), 11);
  }
}

/** The plans of the user's accounts from this month on, at each run. */
@Injectable({ providedIn: 'root' })
export class MyAssortmentPlanService extends AssortmentPlanService {
  override readonly readPath = 'mobile-app/my-assortment-plans';
  override readonly limit = 1000;

  protected override parents(): undefined {
    return undefined;
  }

  protected override window(): RemoteQuery {
    const [year, month] = DateTimeHelper.utcSqlDateString().split('-').map(Number);
    return or(
      rule('year', 'greater_or_equal', year + 1, 'text'),
      and(rule('year', 'equal', year, 'text'), rule('month', 'greater_or_equal', this.getMonthId(month - 1), 'text')),
    );
  }
}
