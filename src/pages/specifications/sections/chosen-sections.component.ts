import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { eyeOutline, trashOutline } from 'ionicons/icons';
import type { SpecificationSection } from '../../../database/entities/specifications/specification-section';
import { PickerService } from '../../../shared/pickers/picker.service';
import { CardComponent } from '../../../shared/ui/card.component';
import { ListStateComponent } from '../../../shared/ui/list-state.component';
import { RowComponent } from '../../../shared/ui/row.component';
import { RowsComponent } from '../../../shared/ui/rows.component';
import { singleAction } from '../../../shared/ui/single-action';
import { OpenSpecification } from '../open-specification';
import { SectionChoice } from './section-choice';
import { SectionDetailModal } from './section-detail.modal';

/** The texts that the specification has. */
@Component({
  selector: 'app-chosen-sections',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    IonButton,
    IonIcon,
    ListStateComponent,
    RouterLink,
    RowComponent,
    RowsComponent,
    TranslatePipe,
  ],
  template: `<h2>{{ 'sections.selected' | translate }}</h2>
    <app-list-state
      [state]="choice.chosen.state()"
      text="sections.message.info.noSpecificationSectionsSelected"
      (retry)="choice.chosen.reload()"
    />
    @for (group of choice.chosen.value(); track group.id) {
      <app-card [title]="group.name ?? ''">
        <ion-button
          slot="actions"
          fill="clear"
          [attr.aria-label]="('sections.sectionGroup.open' | translate) + ' ' + group.name"
          [routerLink]="[
            '/specifications/detail',
            specification.specification()?.uuid,
            'sections',
            'group-detail',
            group.uuid,
          ]"
        >
          <ion-icon slot="icon-only" aria-hidden="true" [icon]="eyeIcon" />
        </ion-button>
        <app-rows>
          @for (section of group.sections; track section.uuid) {
            <app-row (tapped)="open(section)">
              <span>{{ section.section_code ? section.section_code + ': ' : '' }}{{ section.name }}</span>
              @if (!specification.isContentLocked()) {
                <ion-button
                  slot="actions"
                  fill="clear"
                  [attr.aria-label]="('buttons.remove' | translate) + ' ' + section.name"
                  (click)="remove.start(section)"
                >
                  <ion-icon slot="icon-only" aria-hidden="true" [icon]="trashIcon" />
                </ion-button>
              }
            </app-row>
          }
        </app-rows>
      </app-card>
    }`,
  styles: `
    h2 {
      display: flex;
      align-items: center;
      min-height: 44px;
      margin: 0 4px 6px;
      font-size: 1.0625rem;
      font-weight: 650;
    }
    app-row ion-button {
      --padding-start: 0;
      --padding-end: 0;
      width: 44px;
    }
    ion-icon {
      color: var(--muted);
    }
  `,
})
export class ChosenSectionsComponent {
  private readonly pickers = inject(PickerService);
  protected readonly choice = inject(SectionChoice);
  protected readonly specification = inject(OpenSpecification);
  protected readonly eyeIcon = eyeOutline;
  protected readonly trashIcon = trashOutline;

  protected readonly remove = singleAction(
    (section: SpecificationSection) => this.choice.removeOne(section),
    'sections',
  );

  protected open({ uuid }: SpecificationSection): void {
    void this.pickers.open(SectionDetailModal, { uuid, specification: this.specification });
  }
}
