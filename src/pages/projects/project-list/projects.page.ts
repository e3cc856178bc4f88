/*
 * Lists the projects as cards or as a table, and a button in the header switches between the two.
 * The choice is stored, and the list is not rendered until it has been restored, so a user of the
 * table does not see the cards first. Both views share one paged list, so switching only changes
 * how its rows are drawn. Tapping a project opens its detail page.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { gridOutline, listOutline } from 'ionicons/icons';
import type { Project } from '../../../database/entities/projects/project';
import { joinById, NOT_DELETED } from '../../../database/where-query';
import { ProjectService } from '../../../services/projects/project.service';
import type { ListColumn } from '../../../shared/lists/list-column';
import { pagedList } from '../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../shared/lists/paged-list.component';
import { RowDirective } from '../../../shared/lists/row.directive';
import { logOpening } from '../../../shared/pages/log-opening';
import { PageComponent } from '../../../shared/ui/page.component';
import { RowComponent } from '../../../shared/ui/row.component';
import { storedChoice } from '../../../shared/ui/stored-choice';
import { ProjectCardComponent } from './project-card.component';

/**
 * Passed on in the table view only; for cards the template gives an empty list of columns instead.
 */
const COLUMNS: ListColumn<Project>[] = [
  { label: 'projects.form.name', width: 3, value: ({ name }) => name },
  { label: 'forms.labels.id', width: 1, value: ({ id }) => id },
  { label: 'forms.labels.owner', width: 2, value: ({ owner_fullname }) => owner_fullname, phone: 'detail' },
  { label: 'projects.form.status', width: 2, value: ({ status_value }) => status_value, phone: 'end' },
  { label: 'projects.form.country', width: 2, value: ({ country_value }) => country_value },
];

/** The buildings to be painted, as cards or as a table: each user finds his choice again. */
@Component({
  selector: 'page-projects',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    IonButton,
    IonIcon,
    PagedListComponent,
    PageComponent,
    ProjectCardComponent,
    RowComponent,
    RowDirective,
    TranslatePipe,
  ],
  template: `<app-page title="projects.label" [count]="list.total()">
    <ion-button
      slot="actions"
      fill="clear"
      [attr.aria-label]="(showTable() ? 'projects.showCards' : 'projects.showTable') | translate"
      (click)="showTable.set(!showTable())"
    >
      <ion-icon slot="icon-only" [icon]="showTable() ? icons.cards : icons.table" aria-hidden="true" />
    </ion-button>
    @if (showTable.isRestored()) {
      <app-paged-list
        empty="projects.message.info.noData"
        loadingMore="projects.message.info.loadingMore"
        [list]="list"
        [cards]="!showTable()"
        [columns]="showTable() ? columns : []"
        [open]="open"
      >
        <app-row *appRow="let project of list" (tapped)="open(project)">
          <app-project-card [project]="project" />
        </app-row>
      </app-paged-list>
    }
  </app-page>`,
})
export class ProjectsPage {
  private readonly router = inject(Router);

  protected readonly columns = COLUMNS;
  /**
   * The button shows the view it leads to, not the current one: the grid while the table is open,
   * the list while the cards are.
   */
  protected readonly icons = { cards: gridOutline, table: listOutline };
  /**
   * Cards are the default, as long as nothing else has been stored under this key.
   */
  protected readonly showTable = storedChoice('settings.projects.showTable', false);
  /**
   * Asks for projects that are not deleted, the latest updated first, with a limit of 6.
   * joinById() returns a list, so the join of the owner is taken out with [0] to give it a
   * condition of its own. That condition belongs to the join and not to the rules in where, which
   * select the projects themselves.
   */
  protected readonly list = pagedList({
    service: inject(ProjectService),
    where: {
      condition: 'AND',
      rules: [NOT_DELETED],
      orderBy: { sort: 'updated_at', order: 'DESC' },
      limit: 6,
    },
    relations: [
      { ...joinById('users', ['owner'])[0], onExtraQuery: 'owner.deleted_at IS NULL' },
      ...joinById('std_list_items', ['status', 'country']),
    ],
    searchColumns: ['id', 'name'],
  });

  constructor() {
    // Logged in the constructor, so once for each instance of the page.
    logOpening('projects', 'User has opened the projects list');
  }

  /**
   * An arrow function in a field, because it is also handed to the list as an input and must keep
   * its this. It passes the uuid, which the detail route expects, and not the id.
   */
  protected readonly open = ({ uuid }: Project) => this.router.navigate(['/projects/detail', uuid]);
}
