/*
 * Offers two buttons for one kind of data: one queues a new synchronisation, the other opens a
 * popover with the number of local rows and the age of the last fetch. The `syncType` input
 * selects an entry of `KINDS`, from which the table, the sync dates and the texts follow. Fetching
 * does not happen here: a job is put on the queue, unless one of that name is waiting already. The
 * figures are read from the local database while the popover is open.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonPopover } from '@ionic/angular/ion-popover';
import { TranslatePipe } from '@ngx-translate/core';
import { informationCircleOutline, refreshOutline } from 'ionicons/icons';
import { DateTimeHelper } from '../../core/date-time-helper';
import { UtilityService } from '../../core/utility.service';
import { DatabaseService } from '../../database/database.service';
import { JobQueueService } from '../../sync/queue/job-queue.service';
import { SyncDates } from '../../sync/sync-dates.service';
import { SyncSection } from '../../sync/sync-section';
import { liveRead } from '../lists/live-read';
import { FactComponent } from '../ui/fact.component';
import { singleAction } from '../ui/single-action';

interface Kind {
  /**
   * The name is put into SQL as it is, so the type admits these literals only.
   */
  table: 'accounts' | 'direct_orders' | 'visits';
  /** Each user reads one of them. */
  models: string[];
  /** A group of translation keys. */
  texts: string;
}

/**
 * With `satisfies` the keys stay exact, so that `syncType` accepts these three sections and no
 * other.
 */
const KINDS = {
  [SyncSection.ACCOUNTS]: { table: 'accounts', models: ['my-account'], texts: 'accounts.message.info' },
  [SyncSection.ORDERS]: { table: 'direct_orders', models: ['direct-orders'], texts: 'directOrders.messages' },
  [SyncSection.VISITS]: { table: 'visits', models: ['visits', 'my-visits'], texts: 'visits.message.info' },
} satisfies Partial<Record<SyncSection, Kind>>;

/** Fetches one kind of data again, and tells how much of it is here and since when. */
@Component({
  selector: 'app-resync-data',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FactComponent, IonButton, IonIcon, IonPopover, TranslatePipe],
  template: `<ion-button
      fill="clear"
      [attr.aria-label]="'synchronization.fetchAgain' | translate"
      [disabled]="resync.running()"
      (click)="resync.start()"
    >
      <ion-icon slot="icon-only" [icon]="fetchIcon" aria-hidden="true" />
    </ion-button>
    <ion-button fill="clear" [attr.aria-label]="'synchronization.whatIsHere' | translate" (click)="opened.set($event)">
      <ion-icon slot="icon-only" [icon]="infoIcon" aria-hidden="true" />
    </ion-button>
    <ion-popover [isOpen]="!!opened()" [event]="opened()" (didDismiss)="opened.set(undefined)">
      <ng-template>
        <div class="info">
          <app-fact [label]="kind().texts + '.count'" [value]="info.value()?.count" empty="0" />
          <app-fact [label]="kind().texts + '.latestFetched'" [value]="info.value()?.latest" />
        </div>
      </ng-template>
    </ion-popover>`,
  styles: `
    :host {
      display: flex;
    }
    .info {
      padding: 14px 16px;
    }
  `,
})
export class ResyncDataComponent {
  private readonly database = inject(DatabaseService);
  private readonly dates = inject(SyncDates);
  private readonly jobQueue = inject(JobQueueService);
  private readonly utility = inject(UtilityService);

  readonly syncType = input.required<keyof typeof KINDS>();

  protected readonly fetchIcon = refreshOutline;
  protected readonly infoIcon = informationCircleOutline;
  protected readonly kind = computed((): Kind => KINDS[this.syncType()]);
  /**
   * The click that opened the popover, which also tells it where to appear. It has to be cleared
   * on dismissal, as the popover counts as open while an event is held.
   */
  protected readonly opened = signal<Event | undefined>(undefined);
  /** Read when it is asked for. */
  protected readonly info = liveRead({
    // While the popover is closed nothing is queried. The tables of all kinds are listed because a
    // required input cannot be read yet when the fields are initialised.
    read: async () => (this.opened() ? this.read(this.kind()) : undefined),
    tables: Object.values(KINDS).map(({ table }) => table),
  });
  protected readonly resync = singleAction(async () => {
    // Kept in a constant, so that the check and the dispatch concern the same kind even if the
    // input changes during the wait.
    const syncType = this.syncType();
    // A second request would only repeat the first, so the user gets a notice instead.
    if (await this.jobQueue.isOnQueue(syncType)) {
      this.utility.presentI18nToast({ key: `${this.kind().texts}.alreadyRequestedSync`, color: 'warning' });
    } else {
      // The section serves both as the name of the job, by which `isOnQueue` finds it, and as its
      // parameter.
      await this.jobQueue.dispatch({ name: syncType, event: 'triggerReSync', eventParams: { syncType } });
    }
  });

  private async read({ table, models }: Kind): Promise<{ count: number; latest: string }> {
    // A count without grouping gives exactly one row with one column, also for an empty table,
    // where it is 0.
    const [[count]] = await this.database.rows({ sql: `SELECT count(*) FROM ${table}` });
    const dates = await Promise.all(models.map((model) => this.dates.latest(model)));
    // Models without a date are dropped, and the rest are compared as text, which needs one common
    // format with the year first. For visits with null and 2024-05-02 08:00:00 the latter remains;
    // if no date remains, `latest` is undefined and an empty text is returned.
    const [latest] = dates.filter((date) => date !== null).sort().reverse(); // prettier-ignore
    return {
      count: count as number,
      latest: latest ? DateTimeHelper.relativeFromNow({ utcDateTimeString: latest }) : '',
    };
  }
}
