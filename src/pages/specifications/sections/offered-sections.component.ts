import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmarkCircle, checkmarkCircleOutline, eyeOutline } from 'ionicons/icons';
import type { Section } from '../../../database/entities/specifications/section';
import { UserSectionService } from '../../../services/specifications/user-section.service';
import { PickerService } from '../../../shared/pickers/picker.service';
import { FilterByPropertiesPipe } from '../../../shared/pipes/filter-by-properties.pipe';
import { CardComponent } from '../../../shared/ui/card.component';
import { ListStateComponent } from '../../../shared/ui/list-state.component';
import { RowComponent } from '../../../shared/ui/row.component';
import { RowsComponent } from '../../../shared/ui/rows.component';
import { singleAction } from '../../../shared/ui/single-action';
import { Favourites } from '../favourites/favourites';
import { HeartComponent } from '../favourites/heart.component';
import { OpenSpecification } from '../open-specification';
import { RichTextModal } from '../rich-text/rich-text.modal';
import { SectionChoice } from './section-choice';
import { SearchFieldComponent } from '../../../shared/ui/search-field.component';

/** So many rows are drawn at a time, when their place comes into view. */
const BATCH = 12;

/** What the catalogue offers for the building parts of the specification. */
@Component({
  selector: 'app-offered-sections',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    HeartComponent,
    IonButton,
    IonIcon,
    SearchFieldComponent,
    ListStateComponent,
    RowComponent,
    RowsComponent,
    TranslatePipe,
  ],
  template: `<header>
      <h2>{{ 'sections.available' | translate }}</h2>
      <app-heart [favourites]="favourites" />
    </header>
    <app-search-field (typed)="search($event)" />
    <app-list-state
      [state]="choice.offered.state()"
      text="sections.message.info.noSpecificationSectionsAvailable"
      (retry)="choice.offered.reload()"
    />
    @for (group of groups(); track group.id) {
      <app-card
        [title]="group.name ?? ''"
        [count]="group.count"
        [open]="opened().has(group.id)"
        (openChange)="toggle(group.id)"
      >
        @if (group.count) {
          <app-rows>
            @for (batch of group.batches; track $index) {
              @defer (on viewport) {
                @for (section of batch; track section.id) {
                  <app-row [still]="isLocked()" (tapped)="choose.start(section)">
                    <span>{{ section.code ? section.code + ': ' : '' }}{{ section.name }}</span>
                    <ion-button
                      slot="actions"
                      class="check"
                      fill="clear"
                      [disabled]="isLocked()"
                      [attr.aria-pressed]="choice.isChosen(section)"
                      [attr.aria-label]="'sections.selected' | translate"
                      (click)="toggleChosen.start(section)"
                    >
                      <ion-icon
                        slot="icon-only"
                        aria-hidden="true"
                        [class.chosen]="choice.isChosen(section)"
                        [icon]="checkIcon(section)"
                      />
                    </ion-button>
                    <app-heart slot="actions" [favourites]="favourites" [item]="section" />
                    <ion-button
                      slot="actions"
                      fill="clear"
                      [attr.aria-label]="'sections.info' | translate"
                      (click)="show(section)"
                    >
                      <ion-icon slot="icon-only" aria-hidden="true" [icon]="eyeIcon" />
                    </ion-button>
                  </app-row>
                }
              } @placeholder {
                <div [style.height.px]="57 * batch.length"></div>
              }
            }
          </app-rows>
        } @else {
          <p>{{ 'sections.message.info.noSectionsAvailable' | translate }}</p>
        }
      </app-card>
    }`,
  styles: `
    header {
      display: flex;
      align-items: center;
      justify-content: space-between;
      min-height: 44px;
      margin: 0 4px 6px;
    }
    h2 {
      margin: 0;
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
    .chosen {
      color: var(--good);
    }
    .check {
      order: -1;
      margin-inline-end: -12px;
    }
    p {
      margin: 0;
      color: var(--muted);
    }
  `,
})
export class OfferedSectionsComponent {
  private readonly bookmarks = inject(UserSectionService);
  private readonly filter = new FilterByPropertiesPipe();
  private readonly pickers = inject(PickerService);
  private readonly term = signal('');
  protected readonly choice = inject(SectionChoice);
  protected readonly isLocked = inject(OpenSpecification).isContentLocked;
  protected readonly eyeIcon = eyeOutline;

  protected readonly favourites = new Favourites(() => this.bookmarks);
  protected readonly opened = signal<ReadonlySet<number | null>>(new Set());
  protected readonly groups = computed(() =>
    (this.choice.offered.value() ?? []).map(({ id, name, sections }) => {
      const found = this.favourites.shownOf(this.filter.transform(sections, this.term(), ['name', 'code']));
      const batches = Array.from({ length: Math.ceil(found.length / BATCH) }, (_, i) =>
        found.slice(i * BATCH, (i + 1) * BATCH),
      );
      return { id, name, count: found.length, batches };
    }),
  );

  protected readonly choose = singleAction((section: Section) => this.choice.choose(section), 'add-section');
  protected readonly toggleChosen = singleAction(
    (section: Section) =>
      this.choice.isChosen(section) ? this.choice.removeAll(section) : this.choice.choose(section),
    'sections',
  );

  /** What is found shows at once. Without a term the list is short again. */
  protected search(term: string | null | undefined): void {
    this.term.set(term?.trim() ?? '');
    this.opened.set(new Set(this.term() ? this.groups().map(({ id }) => id) : []));
  }

  protected toggle(id: number | null): void {
    this.opened.update((opened) => {
      const next = new Set(opened);
      if (!next.delete(id)) next.add(id);
      return next;
    });
  }

  protected show({ name, description: text }: Section): void {
    void this.pickers.open(RichTextModal, { title: 'sections.info', name, text });
  }

  protected checkIcon(section: Section): string {
    return this.choice.isChosen(section) ? checkmarkCircle : checkmarkCircleOutline;
  }
}
