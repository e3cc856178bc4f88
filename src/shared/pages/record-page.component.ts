import { ChangeDetectionStrategy, Component, computed, input, ViewEncapsulation } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { createOutline } from 'ionicons/icons';
import type { SyncableEntity } from '../../database/entity';
import type { StatusBadge } from '../ui/approval-tone';
import { focusFields } from '../ui/focus';
import { ListStateComponent } from '../ui/list-state.component';
import { PageComponent } from '../ui/page.component';
import type { RecordEditor } from './record-editor';

/**
 * The sheet of one record: its name, Edit or Save, and the content once the record is read. One that is saved when the
 * screen is left needs neither button. Further buttons of the screen, `slot="actions"`, stand before Edit; `slot="top"`
 * and `slot="footer"` are those of `app-page`.
 */
@Component({
  selector: 'app-record-page',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, IonIcon, ListStateComponent, PageComponent, TranslatePipe],
  template: `<app-page class="title-in-sight" [title]="title()" [titleText]="heading()" [tab]="tab()" [badge]="badge()">
    <ng-container ngProjectAs="[slot=actions]">
      <ng-content select="[slot=actions]" />
      @if (!editor().isReadonly() && editor().record() && !editor().leave) {
        @if (editor().isEditing()) {
          <ion-button
            class="edit-or-save"
            size="small"
            color="success"
            [disabled]="editor().isSaving()"
            (click)="editor().save()"
          >
            {{ 'buttons.save' | translate }}
          </ion-button>
        } @else {
          <ion-button class="edit-or-save" size="small" fill="outline" (click)="editor().edit(); focusFields($event)">
            <ion-icon slot="start" [icon]="editIcon" aria-hidden="true" />{{ 'buttons.edit' | translate }}
          </ion-button>
        }
      }
    </ng-container>
    <ng-content select="[slot=top]" ngProjectAs="[slot=top]" />
    <ng-content select="[slot=footer]" ngProjectAs="[slot=footer]" />
    @switch (editor().state()) {
      @case ('ready') {
        <ng-content />
      }
      @case ('missing') {
        <app-list-state state="empty" text="records.missing" />
      }
      @case ('failed') {
        <app-list-state state="failed" text="records.failed" (retry)="editor().refresh()" />
      }
      @default {
        <app-list-state state="loading" />
      }
    }
  </app-page>`,
  encapsulation: ViewEncapsulation.None,
  styles: `
    app-record-page {
      display: contents;
    }
    /* They take the same place: the second half of a double tap must not hit the other one. */
    .edit-or-save {
      min-width: 88px;
      animation: settle 0.4s step-end;
    }
    @keyframes settle {
      from {
        pointer-events: none;
      }
    }
  `,
  host: { '[attr.title]': 'null', '[attr.name]': 'null' },
})
export class RecordPageComponent<Entity extends SyncableEntity> {
  readonly editor = input.required<RecordEditor<Entity>>();
  /** What kind of record it is, by translation key: the title of one without a name. */
  readonly title = input.required<string>();
  readonly name = input<string | null>();
  /** Which of several tabs this is, by translation key. */
  readonly tab = input<string>();
  readonly badge = input<StatusBadge | null>();

  protected readonly focusFields = focusFields();
  protected readonly editIcon = createOutline;
  /** Empty while the record is read: another title for an instant would only flicker. */
  protected readonly heading = computed(() => this.name() || (this.editor().state() === 'loading' ? '' : null));
}
