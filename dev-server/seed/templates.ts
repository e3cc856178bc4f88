import type { NewRow } from './accounts';
import type { NewRows } from './new-rows';

/** Week patterns for the plans of a representative: full weeks, and one without Friday. */
export function templates(rows: NewRows, owner_id: number, stores: NewRow[]): void {
  for (const [place, name] of ['Northern round', 'Southern round', 'Short week'].entries()) {
    const details = [1, 2, 3, 4, 5, 6, 7].map((weekday) => {
      const isFree = weekday > (place === 2 ? 4 : 5);
      const first = place * 15 + weekday * 3;
      return { weekday, account_ids: isFree ? [] : stores.slice(first, first + 3).map(({ id }) => id) };
    });
    rows.add('visit_plan_templates', { owner_id, name, details });
  }
}
