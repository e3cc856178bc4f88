import { Injectable } from '@angular/core';
import { DateTimeHelper } from '../../core/date-time-helper';
import { and, or, rule, type RemoteQuery } from '../../sync/remote-query';
import { AssortmentPlanService } from './assortment-plan.service';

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
