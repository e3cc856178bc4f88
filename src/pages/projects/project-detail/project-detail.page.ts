/*
 * Shows one project, read-only, with its description between the general and the address cards.
 * The uuid comes in as an input named like the parameter of the route, and an effect passes it to
 * the editor, which loads the record. The cards only describe fields; the template hands them to
 * the card components together with the editor.
 */
import { ChangeDetectionStrategy, Component, effect, inject, input, untracked } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { PROJECT_RELATIONS, ProjectService } from '../../../services/projects/project.service';
import { RecordCardsComponent } from '../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../shared/pages/record-editor';
import { RecordPageComponent } from '../../../shared/pages/record-page.component';
import { DefaultValuePipe } from '../../../shared/pipes/default-value.pipe';
import { CardComponent } from '../../../shared/ui/card.component';
import { projectCards } from './project-cards';

@Component({
  selector: 'page-project-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, DefaultValuePipe, RecordCardsComponent, RecordPageComponent, TranslatePipe],
  template: `<app-record-page title="projects.detail" [editor]="editor" [name]="editor.record()?.name">
    <app-record-cards [editor]="editor" [cards]="cards.general" />
    <app-card title="projects.labels.description">
      <p>{{ editor.record()?.description | default: 'projects.message.noDescription' | translate }}</p>
    </app-card>
    <app-record-cards [editor]="editor" [cards]="cards.address" />
  </app-record-page>`,
  styles: `
    p {
      margin: 0;
      overflow-wrap: anywhere;
      white-space: pre-line;
    }
  `,
})
export class ProjectDetailPage {
  /**
   * Optional, so the effect may also call load() with undefined.
   */
  readonly uuid = input<string>();

  protected readonly editor = recordEditor({
    service: inject(ProjectService),
    relations: PROJECT_RELATIONS,
    readonly: () => true,
  });
  /**
   * Called in a field initialiser because projectCards() injects its pipes.
   */
  protected readonly cards = projectCards();

  constructor() {
    effect(() => {
      // Read outside untracked(), which makes the uuid the one signal the effect depends on: a new
      // uuid loads another project into the same page.
      const uuid = this.uuid();
      // Signals that load() reads must not become dependencies, or a change to one of them would
      // start the load again.
      untracked(() => void this.editor.load(uuid));
    });
  }
}
