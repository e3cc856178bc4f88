/*
 * Lists the templates that are not deleted, sorted by name and searchable by id and name, and
 * closes with the weekdays of the tapped one. Closing it in any other way gives no value, which
 * the caller takes as a cancel.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { TemplateDay, VisitPlanTemplate } from '../../../../database/entities/visits/visit-plan-template';
import { NOT_DELETED } from '../../../../database/where-query';
import { VisitPlanTemplateService } from '../../../../services/visits/visit-plan-template.service';
import { pagedList } from '../../../../shared/lists/paged-list';
import { ListModalComponent } from '../../../../shared/pickers/list-modal.component';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { TEMPLATE_COLUMNS } from '../template-columns';

/** Gives the week of the template that is tapped. */
@Component({
  selector: 'modal-template-select',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="visitPlanDetail.templateSelect.title"
    empty="templateList.noTemplates"
    [list]="list"
    [columns]="columns"
    [open]="choose"
    (closed)="close()"
  />`,
})
export class TemplateSelectModal {
  readonly close = closeOwnModal<TemplateDay[]>();

  protected readonly columns = TEMPLATE_COLUMNS;
  /**
   * A template without weekdays gives an empty array, not undefined. The caller tests for a
   * missing value, so an empty week still counts as a choice.
   */
  protected readonly choose = ({ weekdays }: VisitPlanTemplate) => this.close(weekdays ?? []);
  protected readonly list = pagedList({
    service: inject(VisitPlanTemplateService),
    where: { condition: 'AND', rules: [NOT_DELETED], orderBy: { sort: 'name' } },
    searchColumns: ['id', 'name'],
  });
}
