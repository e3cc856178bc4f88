/*
 * Shows one project as a compact card with its name and six facts. The template does not read the
 * input directly but the result of words.in(), which it calls anew when the view is checked.
 * Owner, status and country go through the default pipe, while the paint value has its own
 * function and stays blank for 0 or null. The painting date is cut to its date part before
 * formatting; the creation time is passed whole.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { Project } from '../../../database/entities/projects/project';
import { DateFormatPipe } from '../../../shared/pipes/date-format.pipe';
import { DefaultValuePipe } from '../../../shared/pipes/default-value.pipe';
import { ListItemWords } from '../../../shared/pipes/list-item-words';
import { paintValue } from './paint-value';

/** A building in the list: whose it is, where it stands, and what its paint is worth. */
@Component({
  selector: 'app-project-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [DateFormatPipe, DefaultValuePipe, TranslatePipe],
  template: `@let project = words.in(this.project());
    <strong>{{ project.name }}</strong>
    <div class="facts">
      <span>
        <small>{{ 'forms.labels.owner' | translate }}</small>
        {{ project.owner_fullname | default | translate }}
      </span>
      <span>
        <small>{{ 'projects.form.status' | translate }}</small>
        {{ project.status_value | default | translate }}
      </span>
      <span>
        <small>{{ 'projects.form.country' | translate }}</small>
        {{ project.country_value | default | translate }}
      </span>
      <span>
        <small>{{ 'projects.form.totalPaintValue' | translate }}</small>
        {{ paintValue(project.total_paint_value, project.total_paint_value_currency) }}
      </span>
      <span>
        <small>{{ 'projects.form.paintingDate' | translate }}</small>
        {{ project.painting_start_date?.slice(0, 10) | dateFormat: 'LL' }}
      </span>
      <span>
        <small>{{ 'forms.labels.createdAt' | translate }}</small>
        {{ project.created_at | dateFormat: 'LL' }}
      </span>
    </div>`,
  styles: `
    :host {
      display: block;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    .facts {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      gap: 8px 12px;
      margin-top: 10px;
      color: var(--minor);
      font-size: 0.9375rem;
    }
  `,
})
export class ProjectCardComponent {
  readonly project = input.required<Project>();

  /**
   * Templates see only members of the class, so the imported function is made one. 1234.5 with
   * 'EUR' gives "€ 1.234,50", and 45000 with 'euro', which is no currency code, gives "45.000
   * euro".
   */
  protected readonly paintValue = paintValue;
  protected readonly words = inject(ListItemWords);
}
