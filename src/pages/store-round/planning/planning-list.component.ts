/*
 * Draws the frame of a list page: a title with the total, a button to add, the rows, and a bar
 * that the surrounding page fills. The component holds no data of its own: rows, columns and
 * actions come in as inputs, and a tap on add goes out as an event. The function after it builds
 * an action that such a page can pass in for its rows.
 */
import { ChangeDetectionStrategy, Component, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, trashOutline } from 'ionicons/icons';
import { UtilityService } from '../../../core/utility.service';
import type { BaseLocalModelService } from '../../../database/base-local-model.service';
import type { SyncableEntity } from '../../../database/entity';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import type { ListColumn, RowAction } from '../../../shared/lists/list-column';
import type { PagedList } from '../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../shared/lists/paged-list.component';
import { ActionBarComponent } from '../../../shared/ui/action-bar.component';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { PageComponent } from '../../../shared/ui/page.component';
import { singleAction } from '../../../shared/ui/single-action';

/** The plans or the templates for them. Who plans can add one. The content is what stands in the bar at the bottom. */
@Component({
  selector: 'app-planning-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ActionBarComponent, IonButton, IonIcon, PagedListComponent, PageComponent, TranslatePipe],
  template: `<app-page [title]="title()" [count]="list().total()">
    @if (plans()) {
      <ion-button
        slot="actions"
        size="small"
        fill="outline"
        [attr.aria-label]="add() | translate"
        (click)="added.emit()"
      >
        <ion-icon slot="icon-only" [icon]="addOutline" aria-hidden="true" />
      </ion-button>
    }
    @if (mayRead()) {
      <app-paged-list [empty]="empty()" [list]="list()" [columns]="columns()" [actions]="actions()" [open]="open()">
        @if (plans()) {
          <ion-button slot="first-step" fill="outline" (click)="added.emit()">{{ add() | translate }}</ion-button>
        }
      </app-paged-list>
    }
    <app-action-bar slot="footer"><ng-content /></app-action-bar>
  </app-page>`,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PlanningListComponent<Row extends object> {
  readonly title = input.required<string>();
  readonly empty = input.required<string>();
  readonly add = input.required<string>();
  /**
   * Governs both buttons for adding: the one in the header and the one offered inside the list as
   * a first step.
   */
  readonly plans = input(false);
  /**
   * With false the rows are left out, and with them the button for the first step. Title, total
   * and bottom bar stay.
   */
  readonly mayRead = input(true);
  readonly list = input.required<PagedList<Row>>();
  readonly columns = input.required<ListColumn<Row>[]>();
  readonly actions = input<RowAction<Row>[]>([]);
  /**
   * A function and not an output, since it is passed on to the paged list as an input.
   */
  readonly open = input.required<(row: Row) => unknown>();
  readonly added = output();

  protected readonly addOutline = addOutline;
}

interface DeletionOptions<Row> {
  /** The texts of the question, and what the user is told at the end: translation keys. */
  question: string;
  deleted: string;
  /**
   * Handed on to the row action unchanged; the deletion itself does not ask it again.
   */
  isOffered?: (row: Row) => boolean;
  /** Asked once the user has confirmed it. With false he has been told why not. */
  mayDelete?: (row: Row) => Promise<boolean>;
}

/** Deletes a row of the list once the user has confirmed it. For field initialisers. */
export function deletionOf<Row extends SyncableEntity>(
  service: Pick<BaseLocalModelService<Row>, 'deleteP' | 'getTableName'>,
  { question, deleted, isOffered, mayDelete }: DeletionOptions<Row>,
): RowAction<Row> {
  // inject works only while the page is being built, so the services are fetched now and kept for
  // later taps.
  const confirm = inject(ConfirmService);
  const sending = inject(SavedRecordsService);
  const utility = inject(UtilityService);
  const deletion = singleAction(async (row: Row) => {
    if (!(await confirm.askFor(question, { destructive: true }))) return;
    // Comes after the question, as the record may change while the user is still thinking.
    if (mayDelete && !(await mayDelete(row))) return;
    // Sending waits until the deletion is done. If either step fails, the message of success is
    // not reached.
    await service.deleteP(row);
    await sending.send({ table: service.getTableName(), uuid: row.uuid }, 'with the synchronisation');
    utility.presentI18nToast({ key: deleted });
  }, 'planning-list');
  // The question doubles as the stem of the label: 'visitPlanning.message.dialog.deletePlan' needs
  // a translation under 'visitPlanning.message.dialog.deletePlan.title' too.
  return { label: `${question}.title`, icon: trashOutline, isOffered, run: (row) => deletion.start(row) };
}
