import { text } from 'drizzle-orm/sqlite-core';
import { readJson } from '../../../core/read-json';
import { entity, jsonText, syncableTable } from '../../entity';

export const visitPlanTemplates = syncableTable('visit_plan_templates', {
  name: text(),
  /** The week as a JSON list of `TemplateDay`. */
  details: jsonText(),
});

/** One day of the week, 1 Monday to 7 Sunday, with the accounts to visit on it. */
export interface TemplateDay {
  weekday: number;
  account_ids: number[];
}

/** A named week pattern of store visits. */
export class VisitPlanTemplate extends entity(visitPlanTemplates) {
  get weekdays(): TemplateDay[] | null {
    return readJson<TemplateDay[]>(this.details) ?? null;
  }

  set weekdays(days: TemplateDay[] | null) {
    this.details = days && JSON.stringify(days);
  }

  /** Each store counts once, however often the week visits it. */
  get store_amount(): number {
    return new Set(this.weekdays?.flatMap(({ account_ids }) => account_ids)).size;
  }

  get working_days(): number[] {
    return (this.weekdays ?? []).filter(({ account_ids }) => account_ids.length).map(({ weekday }) => weekday);
  }
}
