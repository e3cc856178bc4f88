import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline } from 'ionicons/icons';
import { HasPermissionDirective } from '../../session/has-permission.directive';
import type { Permission } from '../../session/permission';
import { DefaultPermissionsService } from '../../session/permission-check.service';
import { CardComponent } from '../ui/card.component';
import { RowComponent } from '../ui/row.component';
import { pagedList } from './paged-list';
import { PagedListComponent } from './paged-list.component';
import { RowDirective } from './row.directive';

export interface RelatedColumn<Row> {
  /** A translation key. */
  label: string;
  /** Share of the row's width. */
  width: number;
  value(row: Row): string | number | null | undefined;
  /** What a phone keeps beside the first column: the line below it, or the end of the row. */
  phone?: 'detail' | 'end';
  /** Gone on a tablet held upright. */
  wideOnly?: true;
}

/** The records that belong to another one, such as the contacts of an account. */
export interface RelatedList<Owner, Row extends object = object> {
  /** Translation keys. */
  title: string;
  empty: string;
  /** Only who holds it sees the card. */
  permission: Permission;
  /** Without it the list is never read and stays empty. */
  readPermission: Permission;
  columns: RelatedColumn<Row>[];
  /** Writes to its table renew the list. */
  service: { getTableName(): string };
  /** All of them. */
  read(owner: Owner): Promise<Row[]>;
  open(row: Row): unknown;
  /** Offers a button. */
  add?(owner: Owner): unknown;
}

/** A card with a related list: `<app-related-list [list]="contacts" [owner]="account" />`. */
@Component({
  selector: 'app-related-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    HasPermissionDirective,
    IonButton,
    IonIcon,
    PagedListComponent,
    RowComponent,
    RowDirective,
    TranslatePipe,
  ],
  template: `<app-card *hasPermission="[list().permission]" [title]="list().title">
    @if (list().add) {
      <ion-button slot="actions" size="small" fill="clear" (click)="list().add!(owner())">
        <ion-icon slot="start" [icon]="addIcon" aria-hidden="true" />{{ 'buttons.add' | translate }}
      </ion-button>
    }
    <app-paged-list [list]="rows" [searchable]="false" [head]="head()" [widths]="widths()" [empty]="list().empty">
      <app-row *appRow="let row of rows" (tapped)="list().open(row)">
        @for (column of list().columns; track column.label; let isFirst = $first) {
          @if (isFirst) {
            <strong>{{ column.value(row) }}</strong>
          } @else {
            <span [attr.detail]="column.phone === 'detail' || null" [attr.end]="column.phone === 'end' || null">{{
              column.value(row)
            }}</span>
          }
        }
      </app-row>
    </app-paged-list>
  </app-card>`,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class RelatedListComponent<Owner, Row extends object> {
  private readonly permissions = inject(DefaultPermissionsService);

  readonly list = input.required<RelatedList<Owner, Row>>();
  readonly owner = input.required<Owner>();

  protected readonly addIcon = addOutline;
  protected readonly head = computed(() => this.list().columns.map(({ label }) => label));
  protected readonly widths = computed(() =>
    this.list()
      .columns.map(({ width, wideOnly }) => width + (wideOnly ? '?' : ''))
      .join(' '),
  );
  protected readonly rows = pagedList<Row>({
    service: {
      getTableName: () => this.list().service.getTableName(),
      findLocalWhereP: () => this.read(),
      countWhereP: async () => (await this.read()).length,
    },
    where: { condition: 'AND', rules: [], limit: Number.MAX_SAFE_INTEGER },
  });

  /** Every read passes here, so that none forgets the permission. */
  private async read(): Promise<Row[]> {
    const { readPermission } = this.list();
    return (await this.permissions.can(readPermission)) ? this.list().read(this.owner()) : [];
  }
}
