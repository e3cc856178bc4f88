/*
 * Shows the templates that are not deleted, sorted by name, in the shared planning list. The
 * chosen weekdays live in the one signal `days`: the query and the filter button read it, and
 * `filter` writes it. Choosing weekdays therefore changes both the rows and the names on the
 * button. Tapping a row and adding a template end in the same navigation.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import type { VisitPlanTemplate } from '../../../../database/entities/visits/visit-plan-template';
import { NOT_DELETED } from '../../../../database/where-query';
import { VisitPlanTemplateService } from '../../../../services/visits/visit-plan-template.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { pagedList } from '../../../../shared/lists/paged-list';
import { LANGUAGE_TAG } from '../../../../shared/pipes/language-tag';
import { ChoiceService } from '../../../../shared/ui/choice.service';
import { FilterActionComponent } from '../../../../shared/ui/filter-action.component';
import { deletionOf, PlanningListComponent } from '../planning-list.component';
import { TEMPLATE_COLUMNS, weekdayName } from '../template-columns';

/**
 * Alone this path opens the detail page for a new template; `open` adds a uuid for an existing
 * one.
 */
const NEW = '/sfa/template-list/template-detail';

/** The week patterns from which a representative makes plans. */
@Component({
  selector: 'page-template-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FilterActionComponent, PlanningListComponent],
  template: `<app-planning-list
    title="templateList.label"
    empty="templateList.noTemplates"
    add="templateList.new"
    [plans]="plans()"
    [list]="list"
    [columns]="columns"
    [actions]="[deletion]"
    [open]="open"
    (added)="open()"
  >
    <app-filter-action [inForce]="inForce()" (tapped)="filter()" />
  </app-planning-list>`,
})
export class TemplateListPage {
  private readonly choices = inject(ChoiceService);
  private readonly language = inject(LANGUAGE_TAG);
  private readonly me = inject(CurrentUser);
  private readonly router = inject(Router);
  private readonly templates = inject(VisitPlanTemplateService);

  protected readonly columns = TEMPLATE_COLUMNS;
  /** Weekdays of which a template must fill one; none asks for nothing. */
  protected readonly days = signal<readonly number[]>([]);
  /**
   * Reading the language tag makes it a dependency, so the weekday names are computed anew when
   * the language changes and not just when the days do.
   */
  protected readonly inForce = computed(() => {
    this.language();
    return this.days().map((day) => weekdayName(day));
  });
  protected readonly list = pagedList({
    service: this.templates,
    where: () => ({ condition: 'AND', rules: [NOT_DELETED], orderBy: { sort: 'name' }, weekdays: this.days() }),
    // Weekdays need a lookup of their own, so their rule is added here and not in `where`. For
    // days 1 and 3 the service gives the uuids of matching templates, say a and b, and the rules
    // become NOT_DELETED and uuid in (a, b). The spread leaves the query that came in unchanged.
    complete: async (where) => {
      if (!this.days().length) return where;
      const value = await this.templates.uuidsWithStoresOn(this.days());
      return { ...where, rules: [...where.rules, { property: 'uuid', operator: 'in', value, type: 'string' }] };
    },
    searchColumns: ['id', 'name'],
  });

  protected readonly deletion = deletionOf<VisitPlanTemplate>(this.templates, {
    question: 'templateList.message.dialog.visitPlanTemplate',
    deleted: 'templateList.message.info.deletedSucceed',
  });

  protected plans(): boolean {
    return this.me.may(Permission.VISIT_PLANNING_QUORVANE_APP);
  }

  /**
   * An arrow function in a field keeps `this` when the list component calls it. The add event
   * calls it without a template, which leads to the bare path.
   */
  protected readonly open = (template?: VisitPlanTemplate) =>
    this.router.navigate(template ? [NEW, template.uuid] : [NEW]);

  protected async filter(): Promise<void> {
    const weekdays = [1, 2, 3, 4, 5, 6, 7].map((value) => ({ value, text: weekdayName(value, 'dddd') }));
    const options = { title: 'templateList.days', several: true, selection: this.days() };
    const chosen = await this.choices.choose(weekdays, options);
    // A dialog that gives nothing back leaves the days as they were. An empty array is truthy, so
    // unticking every day does get through and lifts the filter.
    if (chosen) this.days.set(chosen as number[]);
  }
}
