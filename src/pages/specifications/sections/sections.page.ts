/*
 * Lays out the offered and the chosen sections of the open specification side by side, or one
 * above the other below 768 pixels. The halves are drawn once the specification is there, so
 * neither has to cope with its absence when it starts. SectionChoice is provided here, which gives
 * both halves one shared instance that lives as long as this page.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { PageComponent } from '../../../shared/ui/page.component';
import { OpenSpecification } from '../open-specification';
import { ChosenSectionsComponent } from './chosen-sections.component';
import { OfferedSectionsComponent } from './offered-sections.component';
import { SectionChoice } from './section-choice';

/** The tab with the texts of a specification: on the left what the catalogue has, on the right what was chosen. */
@Component({
  selector: 'page-sections',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ChosenSectionsComponent, OfferedSectionsComponent, PageComponent],
  providers: [SectionChoice],
  template: `<app-page tab="specifications.tabs.sections" [titleText]="open.name()">
    @if (open.specification()) {
      <div class="halves">
        <app-offered-sections />
        <app-chosen-sections />
      </div>
    }
  </app-page>`,
  styles: `
    .halves {
      display: grid;
      gap: 4px 20px;
    }
    @media (min-width: 768px) {
      .halves {
        grid-template-columns: repeat(2, minmax(0, 1fr));
      }
    }
  `,
})
export class SectionsPage {
  /**
   * Provided by the detail page around the tabs, not here: a provider of its own would give this
   * page a second, unloaded specification.
   */
  protected readonly open = inject(OpenSpecification);
}
