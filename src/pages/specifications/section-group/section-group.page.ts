import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { createOutline, reorderThreeOutline } from 'ionicons/icons';
import { SectionGroupService } from '../../../services/specifications/section-group.service';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import { liveRead } from '../../../shared/lists/live-read';
import { ReorderListComponent } from '../../../shared/lists/reorder-list.component';
import { RowDirective } from '../../../shared/lists/row.directive';
import { FilterByPropertiesPipe } from '../../../shared/pipes/filter-by-properties.pipe';
import { CardComponent } from '../../../shared/ui/card.component';
import { focusFields } from '../../../shared/ui/focus';
import { ListStateComponent } from '../../../shared/ui/list-state.component';
import { PageComponent } from '../../../shared/ui/page.component';
import { RowComponent } from '../../../shared/ui/row.component';
import { OpenSpecification } from '../open-specification';
import { NamedTextComponent } from '../rich-text/named-text.component';
import { RichTextComponent } from '../rich-text/rich-text.component';
import { StoredTextsComponent } from '../rich-text/stored-texts.component';
import { GroupTexts } from './group-texts';
import { SearchFieldComponent } from '../../../shared/ui/search-field.component';

/** The texts of a specification that belong to one group of the catalogue, to read, edit and put in order. */
@Component({
  selector: 'page-section-group',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    IonButton,
    IonIcon,
    SearchFieldComponent,
    ListStateComponent,
    NamedTextComponent,
    PageComponent,
    ReorderListComponent,
    RichTextComponent,
    RowComponent,
    RowDirective,
    StoredTextsComponent,
    TranslatePipe,
  ],
  template: `<app-page title="sections.selected" [titleText]="group.value()?.name">
    <ng-container ngProjectAs="[slot=actions]">
      @if (mayEdit()) {
        @if (texts.isEditing()) {
          @if (texts.rows().length > 1) {
            <ion-button
              size="small"
              fill="outline"
              [disabled]="!!term() || texts.isSaving()"
              (click)="toggleReordering()"
            >
              <ion-icon slot="start" aria-hidden="true" [icon]="reorderIcon" />
              {{
                (isReordering() ? 'sections.sectionGroup.stopReordering' : 'sections.sectionGroup.reorder') | translate
              }}
            </ion-button>
          }
          <ion-button size="small" color="success" [disabled]="texts.isSaving()" (click)="save()">
            {{ 'buttons.save' | translate }}
          </ion-button>
        } @else {
          <ion-button size="small" fill="outline" (click)="texts.edit(); focusFields($event)">
            <ion-icon slot="start" aria-hidden="true" [icon]="editIcon" />{{ 'buttons.edit' | translate }}
          </ion-button>
        }
      }
    </ng-container>
    @if (isReordering()) {
      <app-reorder-list [rows]="texts.rows()" (reordered)="texts.reorder($event)">
        <app-row *appRow="let text of texts.rows()">
          <strong>{{ text.name }}</strong>
        </app-row>
      </app-reorder-list>
    } @else {
      <app-search-field [value]="term()" (typed)="term.set($event)" />
      @for (text of shown(); track text.uuid) {
        @if (mayEdit() && texts.isEditing()) {
          <app-card>
            <app-named-text
              [name]="text.name"
              [text]="text.description"
              (nameChange)="texts.change(text.uuid, { name: $event })"
              (textChange)="texts.change(text.uuid, { description: $event })"
            />
            @if (texts.editors().get(text.uuid); as editor) {
              <app-stored-texts [editor]="editor" [names]="['name', 'description']" />
            }
          </app-card>
        } @else {
          <app-card [title]="text.name ?? ''">
            <app-rich-text readonly [value]="text.description" />
          </app-card>
        }
      } @empty {
        <app-list-state
          [state]="state()"
          text="sections.message.info.noSectionsAvailable"
          (retry)="texts.stored.reload()"
        />
      }
    }
  </app-page>`,
})
export class SectionGroupPage {
  private readonly filter = new FilterByPropertiesPipe();
  private readonly groups = inject(SectionGroupService);
  private readonly specification = inject(OpenSpecification);
  private readonly user = inject(CurrentUser);
  protected readonly editIcon = createOutline;
  protected readonly focusFields = focusFields();
  protected readonly reorderIcon = reorderThreeOutline;

  readonly groupUuid = input<string>();

  protected readonly term = signal('');
  protected readonly isReordering = signal(false);
  protected readonly group = liveRead({ read: () => this.groups.findOneLocalP({ uuid: this.groupUuid() ?? null }) });
  protected readonly texts = new GroupTexts(() => this.group.value() && this.group.value()!.id);
  protected readonly mayEdit = computed(
    () => this.user.may(Permission.SECTION_GROUPING_QUORVANE_APP) && !this.specification.isContentLocked(),
  );
  /**
   * The stored texts are searched: what is being typed does not hide its own row. Nor does what was stored meanwhile in
   * its place.
   */
  protected readonly shown = computed(() => {
    const found = this.filter.transform(this.texts.stored.value(), this.term(), ['name', 'description']);
    const uuids = new Set(found?.map(({ uuid }) => uuid));
    return this.texts.rows().filter(({ uuid }) => uuids.has(uuid) || this.texts.isOvertaken(uuid));
  });
  protected readonly state = computed(() => {
    const state = this.texts.stored.state();
    return state === 'ready' ? 'no-match' : state;
  });

  /** The new order is saved as soon as it is made. */
  protected async toggleReordering(): Promise<void> {
    if (this.isReordering()) await this.save();
    else this.isReordering.set(true);
  }

  protected async save(): Promise<void> {
    await this.texts.save();
    // The texts that were stored meanwhile stand beside what was typed.
    const isOvertaken = this.texts.rows().some(({ uuid }) => this.texts.isOvertaken(uuid));
    this.isReordering.set(this.texts.isEditing() && this.isReordering() && !isOvertaken);
  }
}
