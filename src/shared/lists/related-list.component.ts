import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline } from 'ionicons/icons';
import { CurrentUser } from '../../session/current-user';
import { HasPermissionDirective } from '../../session/has-permission.directive';
import { Permission } from '../../session/permission';
import { CardComponent } from '../ui/card.component';
import type { ListColumn, RowAction } from './list-column';
import { pagedList } from './paged-list';
import { PagedListComponent } from './paged-list.component';

/** The records that belong to another one, such as the contacts of an account. */
export interface RelatedList<Owner, Row extends object = object> {
  /** Translation keys. */
  title: string;
  empty: string;
  /** Without this permission a user does not see the card at all. */
  permission?: Permission;
  /** Without this permission he sees the card, but its list stays empty: the rows are not read. */
  readPermission?: Permission;
  columns: ListColumn<Row>[];
  /** Buttons at the end of each row. */
  actions?: RowAction<Row>[];
  /** Writes to its table renew the list. */
  service: { getTableName(): string };
  /** Further tables whose writes renew the list. */
  tables?: string[];
  /** Reads all rows at once, not page by page. */
  read(owner: Owner): Promise<Row[]>;
  /** What a tap on a row does; without it rows don't tap. */
  open?(row: Row): unknown;
  /** Offers a button, to everybody or to who holds `addPermission`. */
  add?(owner: Owner): unknown;
  addPermission?: Permission;
}

/** A card with a related list: `<app-related-list [list]="contacts" [owner]="account" />`. */
@Component({
  selector: 'app-related-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, HasPermissionDirective, IonButton, IonIcon, PagedListComponent, TranslatePipe],
  template: `<app-card *hasPermission="[list().permission ?? everybody]" [title]="list().title">
    <ng-container ngProjectAs="[slot=actions]">
      @if (list().add) {
        <ion-button
          *hasPermission="[list().addPermission ?? everybody]"
          size="small"
          fill="clear"
          (click)="list().add!(owner())"
        >
          <ion-icon slot="start" [icon]="addIcon" aria-hidden="true" />{{ 'buttons.add' | translate }}
        </ion-button>
      }
    </ng-container>
    <app-paged-list
      [list]="rows"
      [searchable]="false"
      [columns]="list().columns"
      [actions]="list().actions ?? []"
      [open]="list().open"
      [empty]="list().empty"
    />
  </app-card>`,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class RelatedListComponent<Owner, Row extends object> {
  private readonly currentUser = inject(CurrentUser);

  readonly list = input.required<RelatedList<Owner, Row>>();
  readonly owner = input.required<Owner>();

  protected readonly addIcon = addOutline;
  protected readonly everybody = Permission.APP_DEFAULT;
  protected readonly rows = pagedList<Row>({
    service: {
      getTableName: () => this.list().service.getTableName(),
      findLocalWhereP: () => this.read(),
      countWhereP: async () => (await this.read()).length,
    },
    where: () => {
      // Another record has other rows.
      this.owner();
      return { condition: 'AND', rules: [], limit: Number.MAX_SAFE_INTEGER };
    },
    tables: () => this.list().tables ?? [],
  });

  /** Every read passes here, so that none forgets the permission. */
  private async read(): Promise<Row[]> {
    const { readPermission } = this.list();
    const mayRead = !readPermission || this.currentUser.may(readPermission);
    return mayRead ? this.list().read(this.owner()) : [];
  }
}
