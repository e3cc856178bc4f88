/*
 * Lists the opportunities that are not deleted, sorted by name, and opens the detail page of the
 * one tapped. The paged list reads the rows together with the joined texts, and the columns only
 * pick and format values of a row. The count in the title comes from the same list.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import type { Opportunity } from '../../../database/entities/opportunities/opportunity';
import { joinById, NOT_DELETED } from '../../../database/where-query';
import { OpportunityService } from '../../../services/opportunities/opportunity.service';
import type { ListColumn } from '../../../shared/lists/list-column';
import { pagedList } from '../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../shared/lists/paged-list.component';
import { shownText } from '../../../shared/pages/field-value';
import { PageComponent } from '../../../shared/ui/page.component';

/**
 * Spares each column the common start of its translation key. The extras are spread last, so they
 * would win over the other arguments.
 */
const column = (
  label: string,
  width: number,
  value: ListColumn<Opportunity>['value'],
  more: Partial<ListColumn<Opportunity>> = {},
): ListColumn<Opportunity> => ({ label: `opportunities.form.${label}`, width, value, ...more });

const COLUMNS: ListColumn<Opportunity>[] = [
  column('name', 2.6, ({ name }) => name),
  column('potentialCustomer', 2.2, ({ account_name }) => account_name, { phone: 'detail' }),
  column('phase', 2, ({ phase_value }) => phase_value, { phone: 'end' }),
  column('salesMethod', 2, ({ sales_method_value }) => sales_method_value, { wideOnly: true }),
  column('plannedClosingDate', 1.8, ({ planned_closing_date }) => shownText('day', planned_closing_date) || 'N/A', {
    phone: 'fact',
  }),
  column('estimatedYearlyValue', 1.3, ({ estimated_yearly_value }) => estimated_yearly_value, { phone: 'fact' }),
  column('commercialProbability', 1.4, (row) => `${row.commercial_probability_percentage ?? ''} %`),
];

@Component({
  selector: 'page-opportunities',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [PagedListComponent, PageComponent],
  template: `<app-page title="opportunities.myOpportunities" [count]="list.total()">
    <app-paged-list
      empty="opportunities.message.info.noOpportunities"
      loadingMore="opportunities.message.info.loadingMore"
      [list]="list"
      [columns]="columns"
      [open]="open"
    />
  </app-page>`,
})
export class OpportunitiesPage {
  private readonly router = inject(Router);

  protected readonly columns = COLUMNS;
  /**
   * The joins bring in the texts of the customer, phase and sales method columns, which the
   * opportunity itself holds only as ids; a new column of that kind needs its join here.
   */
  protected readonly list = pagedList({
    service: inject(OpportunityService),
    where: {
      condition: 'AND',
      rules: [NOT_DELETED],
      orderBy: { sort: 'name' },
    },
    relations: [...joinById('accounts', ['account']), ...joinById('std_list_items', ['phase', 'sales_method'])],
    searchColumns: ['id', 'name'],
  });

  /**
   * An arrow function, because the template hands it on as a value and this must still be the
   * page. The object becomes a matrix parameter of the address, whose name has to match the
   * opportunity_uuid input of the detail page.
   */
  protected readonly open = ({ uuid }: Opportunity) =>
    this.router.navigate(['/opportunities/detail', { opportunity_uuid: uuid }]);
}
