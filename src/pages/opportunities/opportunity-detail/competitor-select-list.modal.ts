import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { Competitor } from '../../../database/entities/opportunities/competitor';
import { CompetitorService } from '../../../services/opportunities/competitor.service';
import { nameColumn } from '../../../shared/lists/list-column';
import { pagedList } from '../../../shared/lists/paged-list';
import { ListModalComponent } from '../../../shared/pickers/list-modal.component';
import { closeOwnModal } from '../../../shared/pickers/own-modal';

@Component({
  selector: 'page-competitor-select-list-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="competitors.label"
    loadingMore="competitors.message.info.loadingMore"
    [list]="list"
    [columns]="columns"
    [open]="close"
    (closed)="close()"
  />`,
})
export class CompetitorSelectListModal {
  readonly close = closeOwnModal<Competitor>();

  protected readonly columns = nameColumn<Competitor>(({ name }) => name);
  protected readonly list = pagedList({
    service: inject(CompetitorService),
    where: {
      condition: 'AND',
      rules: [{ property: 'deleted_at', operator: '=', value: null }],
      orderBy: { sort: 'name' },
    },
    searchColumns: ['id', 'name'],
  });
}
