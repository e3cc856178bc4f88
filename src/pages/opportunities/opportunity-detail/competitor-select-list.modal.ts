import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { Competitor } from '../../../database/entities/opportunities/competitor';
import { CompetitorService } from '../../../services/opportunities/competitor.service';
import { ListModalComponent } from '../../../shared/pickers/list-modal.component';
import { namesOf } from '../../../shared/pickers/names-of';
import { closeOwnModal } from '../../../shared/pickers/own-modal';

@Component({
  selector: 'page-competitor-select-list-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="competitors.label"
    loadingMore="competitors.message.info.loadingMore"
    [list]="names.list"
    [columns]="names.columns"
    [open]="close"
    (closed)="close()"
  />`,
})
export class CompetitorSelectListModal {
  readonly close = closeOwnModal<Competitor>();

  protected readonly names = namesOf(inject(CompetitorService));
}
