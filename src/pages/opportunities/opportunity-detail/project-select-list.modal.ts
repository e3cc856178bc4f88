import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { Project } from '../../../database/entities/projects/project';
import { ProjectService } from '../../../services/projects/project.service';
import { nameColumn } from '../../../shared/lists/list-column';
import { pagedList } from '../../../shared/lists/paged-list';
import { ListModalComponent } from '../../../shared/pickers/list-modal.component';
import { closeOwnModal } from '../../../shared/pickers/own-modal';

@Component({
  selector: 'page-project-select-list-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="projects.label"
    loadingMore="projects.message.info.loadingMore"
    [list]="list"
    [columns]="columns"
    [open]="close"
    (closed)="close()"
  />`,
})
export class ProjectSelectListModal {
  readonly close = closeOwnModal<Project>();

  protected readonly columns = nameColumn<Project>(({ name }) => name);
  protected readonly list = pagedList({
    service: inject(ProjectService),
    where: {
      condition: 'AND',
      rules: [{ property: 'deleted_at', operator: '=', value: null }],
      orderBy: { sort: 'name' },
      limit: 10,
    },
    searchColumns: ['id', 'name'],
  });
}
