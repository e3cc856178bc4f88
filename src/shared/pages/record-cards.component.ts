import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { IonInput } from '@ionic/angular/ion-input';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import type { SyncableEntity } from '../../database/entity';
import { HasPermissionDirective } from '../../session/has-permission.directive';
import { Permission } from '../../session/permission';
import { PickerService } from '../pickers/picker.service';
import { formatWallTime, toWallTime } from '../pipes/wall-time';
import { BadgeComponent } from '../ui/badge.component';
import { CardComponent } from '../ui/card.component';
import { DatePickerComponent } from '../ui/date-picker.component';
import { FieldComponent } from '../ui/field.component';
import { FieldsComponent } from '../ui/fields.component';
import { standardListFields } from './base-detail.page';
import type { RecordEditor } from './record-editor';
import type { RecordCard, RecordField } from './record-field';

/** The fields of a record, card by card, as a table of the screen declares them. In edit mode they are controls. */
@Component({
  selector: 'app-record-cards',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BadgeComponent,
    CardComponent,
    DatePickerComponent,
    FieldComponent,
    FieldsComponent,
    HasPermissionDirective,
    IonInput,
    IonToggle,
    TranslatePipe,
  ],
  template: `@let edited = editor().isEditing();
    @for (card of cards(); track $index) {
      <app-card *hasPermission="[card.permission ?? everybody]" [title]="card.title ?? ''">
        <app-fields>
          @for (field of card.fields; track field.name) {
            @if (!edited || !field.onlyShown) {
              <app-field
                *hasPermission="[field.permission ?? everybody]"
                [label]="field.label"
                [value]="text(field)"
                [wide]="!!field.wide"
              >
                @if (edited) {
                  @if (field.list || field.picker) {
                    <button type="button" (click)="choose(field)">{{ text(field) }}</button>
                  } @else if (field.kind === 'flag') {
                    <ion-toggle [checked]="!!value(field)" (ionChange)="change(field, $event.detail.checked ? 1 : 0)" />
                  } @else if (field.kind === 'day') {
                    <app-date-picker
                      presentation="date-time"
                      displayFormat="yyyy-MM-dd"
                      [isClearable]="false"
                      [initialValue]="text(field)"
                      (hasSelected)="change(field, $event)"
                    />
                  } @else {
                    <ion-input [value]="text(field)" (ionInput)="change(field, $event.detail.value)" />
                  }
                } @else if (field.kind === 'flag') {
                  <app-badge [tone]="value(field) ? 'good' : 'bad'">
                    {{ (value(field) ? 'common.yes' : 'common.no') | translate }}
                  </app-badge>
                }
              </app-field>
            }
          }
        </app-fields>
      </app-card>
    }`,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class RecordCardsComponent<Entity extends SyncableEntity> {
  private readonly pickers = inject(PickerService);

  readonly editor = input.required<RecordEditor<Entity>>();
  readonly cards = input.required<RecordCard<Entity>[]>();

  protected readonly everybody = Permission.APP_DEFAULT;

  protected value(field: RecordField<Entity>): unknown {
    return this.editor().record()?.[field.name];
  }

  protected text(field: RecordField<Entity>): string {
    const record = this.editor().record();
    if (record && field.text) return field.text(record);
    const value = String(this.value(field) ?? '');
    return field.kind === 'day' && !this.editor().isEditing() ? formatWallTime(toWallTime(value), 'YYYY-MM-DD') : value;
  }

  protected change(field: RecordField<Entity>, value: unknown): void {
    this.editor().merge({ [field.name]: value });
  }

  protected async choose({ name, label, list, picker }: RecordField<Entity>): Promise<void> {
    if (picker) {
      this.editor().merge((await this.pickers.open(picker)) ?? {});
    } else if (list) {
      const item = await this.pickers.pickStandardListItem(list, label);
      if (item) this.editor().merge(standardListFields(name.replace(/_value$/, ''), item));
    }
  }
}
