/*
 * Lists the open specifications as cards or as a table, opens one on a tap and lets the user ask
 * for a synchronisation. The paged list fetches the rows with their joins and has the types
 * attached before they are shown, so both views draw the same prepared rows. The choice of view is
 * stored under a settings key. Opening and synchronising both report through toasts whose texts
 * stand under one translation prefix. Fields are initialised from top to bottom, so the injected
 * services have to stay above the list that uses them.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { appsOutline, businessOutline, listOutline, syncOutline } from 'ionicons/icons';
import { UtilityService } from '../../../core/utility.service';
import { SpecificationSystemSet, type Specification } from '../../../database/entities/specifications/specification';
import { SPECIFICATION_JOINS } from '../../../services/specifications/specification-joins';
import { SpecificationService } from '../../../services/specifications/specification.service';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import { pagedList } from '../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../shared/lists/paged-list.component';
import { RowDirective } from '../../../shared/lists/row.directive';
import { logOpening } from '../../../shared/pages/log-opening';
import { PhotoComponent } from '../../../shared/pictures/photo.component';
import { DateFormatPipe } from '../../../shared/pipes/date-format.pipe';
import { ListItemWords } from '../../../shared/pipes/list-item-words';
import { specificationBadge } from '../../../shared/ui/approval-tone';
import { BadgeComponent } from '../../../shared/ui/badge.component';
import { FactComponent } from '../../../shared/ui/fact.component';
import { jobRunning } from '../../../shared/ui/job-running';
import { PageComponent } from '../../../shared/ui/page.component';
import { RowComponent } from '../../../shared/ui/row.component';
import { singleAction } from '../../../shared/ui/single-action';
import { storedChoice } from '../../../shared/ui/stored-choice';
import { JobQueueService } from '../../../sync/queue/job-queue.service';
import { SYNC_ERROR } from '../../../sync/queue/new-job';
import { SyncSection } from '../../../sync/sync-section';
import { specificationColumns } from './specification-columns';

const MESSAGES = 'specifications.message.info';

/** The open specifications of the user, the most urgent first, as cards or as a table. */
@Component({
  selector: 'page-specifications',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BadgeComponent,
    DateFormatPipe,
    FactComponent,
    IonButton,
    IonIcon,
    PagedListComponent,
    PageComponent,
    PhotoComponent,
    RowComponent,
    RowDirective,
    TranslatePipe,
  ],
  templateUrl: './specifications.page.html',
  styleUrl: './specifications.page.scss',
})
export class SpecificationsPage {
  private readonly jobQueue = inject(JobQueueService);
  private readonly router = inject(Router);
  private readonly service = inject(SpecificationService);
  private readonly user = inject(CurrentUser);
  private readonly utility = inject(UtilityService);
  protected readonly words = inject(ListItemWords);
  /**
   * Covers both the full and the first synchronisation. It is called as a function at the moment
   * of asking, so it tells the state of then and not that of the page's start.
   */
  private readonly fullSync = jobRunning(SyncSection.FULL, SyncSection.FIRST);

  protected readonly icons = { apps: appsOutline, building: businessOutline, list: listOutline, sync: syncOutline };
  protected readonly view = storedChoice<'cardview' | 'tableview'>('settings.specifications.viewType', 'cardview');
  /**
   * Has to stay a field initialiser, because the function injects services and would throw when
   * called later, from an event handler for instance.
   */
  protected readonly columns = specificationColumns();
  /**
   * Keeps rows that are not deleted and are still open. The sort first gives 1 to rows without a
   * due date and 0 to the others, as a plain sort on the date would put the empty ones first:
   * dates of 3 May, none and 1 May come out as 1 May, 3 May, none. The id decides between equal
   * dates, so that rows keep their place from one page of the list to the next.
   */
  protected readonly list = pagedList({
    service: this.service,
    where: {
      condition: 'AND',
      rules: [
        { property: 'deleted_at', operator: '=', value: null },
        { property: 'is_open', operator: '=', value: 1 },
      ],
      orderBy: { sort: 'CASE WHEN date_due IS NULL THEN 1 ELSE 0 END, date_due, id' },
    },
    relations: SPECIFICATION_JOINS,
    tables: ['attachments', 'projects', 'users'],
    searchColumns: ['name', 'id'],
    // Gives the specifications their types as words, which the types column reads. Without this
    // step that column would have nothing to show.
    prepare: (specifications) =>
      this.service.attachSpecificationTypes(specifications, (type) => this.words.in(type).value),
  });

  /**
   * Requests a synchronisation of the specifications unless one is waiting already or a full one
   * is running, and tells the user which of these it was. The order matters when both hold: the
   * message about the specifications' own job wins.
   */
  protected readonly synchronise = singleAction(async () => {
    const syncType = SyncSection.SPECIFICATIONS;
    if (await this.jobQueue.isOnQueue(syncType)) return this.tell('alreadyRequestedSync');
    if (this.fullSync()) return this.tell('alreadyRequestedFullSync');
    // The full keys of the toasts that this method shows itself, built in the same way as in
    // `tell`. Renaming one of those messages means changing it here too.
    const ends = ['requestSync', 'alreadyRequestedSync'].map((message) => `${MESSAGES}.${message}`);
    const finishMessage = { success: `${MESSAGES}.syncFinished`, error: SYNC_ERROR, ends };
    // Awaited before the toast, so that success is not announced when the job could not be put on
    // the queue.
    await this.jobQueue.dispatch({ name: syncType, event: 'triggerSync', eventParams: { syncType }, finishMessage });
    this.tell('requestSync', 'success');
  }, 'specifications');

  constructor() {
    // Written once for each time the page is made; changing between cards and table does not log
    // again.
    logOpening('specification', 'User has opened the specifications list');
  }

  protected readonly open = ({ uuid, version }: Specification) => {
    // A specification without a version counts as one that can be opened here. Any version other
    // than PS2 leads to a warning, and the user stays on the list.
    if (!version || version === SpecificationSystemSet.PS2) {
      return this.router.navigate(['/specifications/detail', uuid]);
    }
    // It was made with the first version of the tool and is edited there.
    return this.tell('incompatibleSpecification', 'warning');
  };

  /**
   * With only two views, whatever is not 'cardview' turns back into it.
   */
  protected changeView(): void {
    this.view.update((view) => (view === 'cardview' ? 'tableview' : 'cardview'));
  }

  /** Only who asks for approvals follows them. */
  protected approval(specification: Specification) {
    // The same permission decides on the status column in `specificationColumns`, so cards and
    // table agree on who sees the approval. Change both together.
    return this.user.may(Permission.REQUEST_SPECIFICATION_APPROVAL_QUORVANE_APP)
      ? specificationBadge(specification)
      : undefined;
  }

  /**
   * Takes the last part of the key only: 'requestSync' becomes
   * 'specifications.message.info.requestSync'. The colour is left undefined for the plain notices.
   */
  private tell(message: string, color?: string): void {
    this.utility.presentI18nToast({ key: `${MESSAGES}.${message}`, color });
  }
}
