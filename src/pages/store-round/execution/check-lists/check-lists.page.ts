import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { PageComponent } from '../../../../shared/ui/page.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { RowsComponent } from '../../../../shared/ui/rows.component';
import { CHECK_LISTS } from './check-lists';

/** The check lists for a store, to go through with its manager. */
@Component({
  selector: 'app-check-lists',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [PageComponent, RowComponent, RowsComponent],
  template: `<app-page titleText="Survey questions">
    <app-rows>
      @for (list of lists; track list.label) {
        <app-row (tapped)="open($index + 1)">
          <strong>{{ list.label }}</strong>
        </app-row>
      }
    </app-rows>
  </app-page>`,
})
export class CheckListsPage {
  private readonly router = inject(Router);

  protected readonly lists = CHECK_LISTS;

  protected open(type: number): void {
    const address = '/sfa/visit-execution/check-in/execution-survey-list/execution-survey';
    void this.router.navigate([address], { queryParams: { type } });
  }
}
