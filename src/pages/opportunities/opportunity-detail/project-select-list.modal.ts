/*
 * A modal that lists projects and gives back the chosen one. The list and its columns come from
 * namesOf, and the shared list modal draws them.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { Project } from '../../../database/entities/projects/project';
import { ProjectService } from '../../../services/projects/project.service';
import { ListModalComponent } from '../../../shared/pickers/list-modal.component';
import { namesOf } from '../../../shared/pickers/names-of';
import { closeOwnModal } from '../../../shared/pickers/own-modal';

@Component({
  selector: 'page-project-select-list-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal
    title="projects.label"
    loadingMore="projects.message.info.loadingMore"
    [list]="names.list"
    [columns]="names.columns"
    [open]="close"
    (closed)="close()"
  />`,
})
export class ProjectSelectListModal {
  /**
   * Serves both ways out: as the open handler it receives the chosen project, while the closed
   * event calls it with nothing, which means no choice.
   */
  readonly close = closeOwnModal<Project>();

  protected readonly names = namesOf(inject(ProjectService), { limit: 10 });
}
