import { Injectable } from '@angular/core';
import { AssortmentPlan } from '../../database/entities/accounts/assortment-plan';
import { joinById, type JoinRelation } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { ParentRows } from '../../sync/known-parents';
import { changedSince, type RemoteQuery } from '../../sync/remote-query';
import { LOCAL_ACCOUNTS } from './local-accounts';

/** The names of its product segment and its month. */
export const ASSORTMENT_PLAN_RELATIONS: JoinRelation[] = [
  ...joinById('unit_types', ['unit_type']),
  { table: 'std_list_items', alias: 'month', property: 'id', joinProperty: 'month' },
];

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

  /** The standard-list id of a month, which counts from 0. */
  getMonthId(monthIndex: number): number {
    return JANUARY + Math.min(Math.max(monthIndex, 0), 11);
  }
}
