/*
 * Lists the templates for visit plans, with a filter on weekdays and a delete action on each row.
 * The chosen weekdays live in the days signal. They cannot be written as a plain rule on a
 * template, so the list first builds its query and then completes it with the uuids that a
 * separate lookup finds for those days. Opening a row and creating a template share one route,
 * with or without a uuid. Deleting asks first, then stores the deletion, then passes the record on
 * for sending.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, funnelOutline, trashOutline } from 'ionicons/icons';
import { UtilityService } from '../../../../core/utility.service';
import type { VisitPlanTemplate } from '../../../../database/entities/visits/visit-plan-template';
import { NOT_DELETED } from '../../../../database/where-query';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { VisitPlanTemplateService } from '../../../../services/visits/visit-plan-template.service';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import type { RowAction } from '../../../../shared/lists/list-column';
import { pagedList } from '../../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../../shared/lists/paged-list.component';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { ChoiceService } from '../../../../shared/ui/choice.service';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { PageComponent } from '../../../../shared/ui/page.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { TEMPLATE_COLUMNS, weekdayName } from '../template-columns';

/**
 * As it stands this path opens an empty template; with a uuid behind it, an existing one.
 */
const NEW = '/sfa/template-list/template-detail';

/** The week patterns from which a representative makes plans. */
@Component({
  selector: 'page-template-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ActionBarComponent, ActionComponent, IonButton, IonIcon, PagedListComponent, PageComponent, TranslatePipe],
  template: `<app-page title="templateList.label" [count]="list.total()">
    @if (plans()) {
      <ion-button
        slot="actions"
        size="small"
        fill="outline"
        [attr.aria-label]="'templateList.new' | translate"
        (click)="open()"
      >
        <ion-icon slot="icon-only" [icon]="icons.addOutline" aria-hidden="true" />
      </ion-button>
    }
    <app-paged-list
      empty="templateList.noTemplates"
      [list]="list"
      [columns]="columns"
      [actions]="actions"
      [open]="open"
    >
      @if (plans()) {
        <ion-button slot="first-step" fill="outline" (click)="open()">{{ 'templateList.new' | translate }}</ion-button>
      }
    </app-paged-list>
    <app-action-bar slot="footer">
      <app-action label="common.filters.label" [icon]="icons.funnelOutline" (tapped)="filter()" />
    </app-action-bar>
  </app-page>`,
})
export class TemplateListPage {
  private readonly choices = inject(ChoiceService);
  private readonly confirm = inject(ConfirmService);
  private readonly me = inject(CurrentUser);
  private readonly router = inject(Router);
  private readonly sending = inject(SavedRecordsService);
  private readonly templates = inject(VisitPlanTemplateService);
  private readonly utility = inject(UtilityService);

  protected readonly icons = { addOutline, funnelOutline };
  protected readonly columns = TEMPLATE_COLUMNS;
  /** Weekdays of which a template must fill one; none asks for nothing. */
  protected readonly days = signal<readonly number[]>([]);
  /**
   * The query is made in two steps: where gives the part that is known at once, and complete adds
   * what must first be looked up in the database.
   */
  protected readonly list = pagedList({
    service: this.templates,
    // The weekdays are not a rule themselves. They stand in the query so that another choice of
    // days makes another query, although their rule is added later.
    where: () => ({ condition: 'AND', rules: [NOT_DELETED], orderBy: { sort: 'name' }, weekdays: this.days() }),
    // With Monday and Wednesday chosen, days is [1, 3]. The lookup gives the uuids of templates
    // with stores on those days, and the query ends up with two rules: not deleted, and uuid in
    // that list.
    complete: async (where) => {
      // No day chosen means no limit. Without this return the list would be narrowed to the
      // outcome of a lookup for no days at all.
      if (!this.days().length) return where;
      const value = await this.templates.uuidsWithStoresOn(this.days());
      // A copy with a longer list of rules; the query that came in is left as it was.
      return { ...where, rules: [...where.rules, { property: 'uuid', operator: 'in', value, type: 'string' }] };
    },
    searchColumns: ['id', 'name'],
  });

  protected readonly actions: RowAction<VisitPlanTemplate>[] = [
    {
      label: 'templateList.message.dialog.visitPlanTemplate.title',
      icon: trashOutline,
      // Deletion is a field below this one, so it may be looked up no earlier than at the tap.
      run: (template) => this.deletion.start(template),
    },
  ];
  private readonly deletion = singleAction((template: VisitPlanTemplate) => this.delete(template), 'template-list');

  /**
   * Decides on the two create buttons. The list itself, its row action and the filter do not
   * depend on it.
   */
  protected plans(): boolean {
    return this.me.may(Permission.VISIT_PLANNING_QUORVANE_APP);
  }

  /**
   * The list calls this with a row, the create buttons call it with nothing. It is an arrow
   * function so that it keeps its this when it is handed to the list as an input.
   */
  protected readonly open = (template?: VisitPlanTemplate) =>
    this.router.navigate(template ? [NEW, template.uuid] : [NEW]);

  /**
   * Offers the seven weekdays by name, with the present choice ticked, and stores the numbers 1 to
   * 7 that come back.
   */
  protected async filter(): Promise<void> {
    const weekdays = [1, 2, 3, 4, 5, 6, 7].map((value) => ({ value, text: weekdayName(value, 'dddd') }));
    const options = { title: 'templateList.days', several: true, selection: this.days() };
    const chosen = await this.choices.choose(weekdays, options);
    // An empty array is truthy, so unticking each day clears the filter, while a dismissed dialog
    // without a result leaves it as it was.
    if (chosen) this.days.set(chosen as number[]);
  }

  /**
   * A refusal ends it before anything is written. After that the order counts: store the deletion,
   * offer the record for sending, and report success when both have gone through.
   */
  private async delete(template: VisitPlanTemplate): Promise<void> {
    const question = 'templateList.message.dialog.visitPlanTemplate';
    if (!(await this.confirm.askFor(question, { destructive: true }))) return;
    await this.templates.deleteP(template);
    // Sending identifies the record by table and uuid, so the deletion has to be stored before
    // this call.
    await this.sending.send({ table: 'visit_plan_templates', uuid: template.uuid }, 'with the synchronisation');
    this.utility.presentI18nToast({ key: 'templateList.message.info.deletedSucceed' });
  }
}
