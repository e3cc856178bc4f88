import { booleanAttribute, ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { createOutline } from 'ionicons/icons';
import type { SyncableEntity } from '../../database/entity';
import type { StatusBadge } from '../ui/approval-tone';
import { ListStateComponent } from '../ui/list-state.component';
import { PageComponent } from '../ui/page.component';
import type { RecordEditor } from './record-editor';

/** The sheet of one record: its name, Edit or Save, and the content once the record is read. */
@Component({
  selector: 'app-record-page',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, IonIcon, ListStateComponent, PageComponent, TranslatePipe],
  template: `<app-page [title]="title()" [titleText]="heading()" [badge]="badge()">
    <ng-container ngProjectAs="[slot=actions]">
      @if (editable() && editor().record()) {
        @if (editor().isEditing()) {
          <ion-button size="small" color="success" [disabled]="editor().isSaving()" (click)="editor().save()">
            {{ 'buttons.save' | translate }}
          </ion-button>
        } @else {
          <ion-button size="small" fill="outline" (click)="editor().edit()">
            <ion-icon slot="start" [icon]="editIcon" aria-hidden="true" />{{ 'buttons.edit' | translate }}
          </ion-button>
        }
      }
    </ng-container>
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
  styles: `
    :host {
      display: contents;
    }
    /* Edit and Save take the same place: the second half of a double tap must not hit the other one. */
    ion-button {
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
  readonly badge = input<StatusBadge | null>();
  readonly editable = input(false, { transform: booleanAttribute });

  protected readonly editIcon = createOutline;
  /** Empty while the record is read: another title for an instant would only flicker. */
  protected readonly heading = computed(() => this.name() || (this.editor().state() === 'loading' ? '' : null));
}
