/*
 * Offers two actions on one section of the synced data, both steered by the entry of `KINDS` that
 * the `syncType` input picks. The first puts a resync job on the queue unless one is waiting
 * there, in which case a toast says so. The second counts the local service's rows and finds the
 * latest sync date, then stores both in `facts`, which opens the popover. Dismissing the popover
 * clears `facts` again, so that one signal is both its content and its open state.
 */
import { ChangeDetectionStrategy, Component, computed, inject, Injector, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonPopover } from '@ionic/angular/ion-popover';
import { TranslatePipe } from '@ngx-translate/core';
import { informationCircleOutline, syncOutline } from 'ionicons/icons';
import { DateTimeHelper } from '../../core/date-time-helper';
import { SettingsService } from '../../core/settings.service';
import { UtilityService } from '../../core/utility.service';
import { NOT_DELETED } from '../../database/where-query';
import { MyAccountsService } from '../../services/accounts/my-accounts.service';
import { DirectOrderService } from '../../services/orders/direct-order.service';
import { VisitService } from '../../services/visits/visit.service';
import { JobQueueService } from '../../sync/queue/job-queue.service';
import { SYNC_ERROR } from '../../sync/queue/new-job';
import { SyncDates } from '../../sync/sync-dates.service';
import { SyncSection } from '../../sync/sync-section';
import { FactComponent } from '../ui/fact.component';
import { singleAction } from '../ui/single-action';

/** Where there are two `models`, a user reads one of them: the other has no date. */
const KINDS = {
  [SyncSection.ACCOUNTS]: { service: MyAccountsService, models: ['my-account'], texts: 'accounts.message.info' },
  [SyncSection.ORDERS]: { service: DirectOrderService, models: ['direct-orders'], texts: 'directOrders.messages' },
  [SyncSection.VISITS]: { service: VisitService, models: ['visits', 'my-visits'], texts: 'visits.message.info' },
};

/**
 * Two buttons for the title row of a list: one asks for a fresh copy of its data, the other tells how much of it is here
 * and since when.
 */
@Component({
  selector: 'app-resync-data',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FactComponent, IonButton, IonIcon, IonPopover, TranslatePipe],
  template: `<ion-button
      fill="clear"
      [attr.aria-label]="'lists.resync' | translate"
      [disabled]="resync.running()"
      (click)="resync.start()"
    >
      <ion-icon slot="icon-only" [icon]="syncIcon" aria-hidden="true" />
    </ion-button>
    <ion-button fill="clear" [attr.aria-label]="'lists.aboutData' | translate" (click)="tell.start($event)">
      <ion-icon slot="icon-only" [icon]="infoIcon" aria-hidden="true" />
    </ion-button>
    <ion-popover [isOpen]="!!facts()" [event]="tap()" (didDismiss)="facts.set(undefined)">
      <ng-template>
        <div class="facts">
          <app-fact [label]="kind().texts + '.count'" [value]="facts()?.count" empty="lists.none" />
          <app-fact label="lists.latestFetched" [value]="facts()?.latest" empty="common.never" />
        </div>
      </ng-template>
    </ion-popover>`,
  styles: `
    :host {
      display: flex;
    }
    .facts {
      padding: 16px;
    }
  `,
})
export class ResyncDataComponent {
  private readonly dates = inject(SyncDates);
  private readonly injector = inject(Injector);
  private readonly jobQueue = inject(JobQueueService);
  private readonly settings = inject(SettingsService);
  private readonly utility = inject(UtilityService);

  /**
   * Does triple duty: it picks the entry of `KINDS`, names the job on the queue and tells the job
   * what to sync. A new section needs an entry in `KINDS` first.
   */
  readonly syncType = input.required<keyof typeof KINDS>();

  protected readonly syncIcon = syncOutline;
  protected readonly infoIcon = informationCircleOutline;
  protected readonly kind = computed(() => KINDS[this.syncType()]);
  /**
   * Undefined means closed. It is set as a whole once everything is read, so the popover never
   * opens with half of its facts.
   */
  protected readonly facts = signal<{ count: number; latest: string } | undefined>(undefined);
  /** The popover stands beside the button. */
  protected readonly tap = signal<Event | undefined>(undefined);

  protected readonly resync = singleAction(async () => {
    // The name and the text key are both taken before the first await, so an input that changes
    // meanwhile cannot mix two sections.
    const name = this.syncType();
    const key = `${this.kind().texts}.alreadyRequestedSync`;
    // The job is queued under this same name, which is how a second tap finds the first request.
    // It then ends here with a toast and dispatches nothing.
    if (await this.jobQueue.isOnQueue(name)) return this.utility.presentI18nToast({ key });
    const finishMessage = { error: SYNC_ERROR, ends: [key] };
    await this.jobQueue.dispatch({ name, event: 'triggerReSync', eventParams: { syncType: name }, finishMessage });
  }, 'resync');

  protected readonly tell = singleAction(async (tap: Event) => {
    // Set before the reads, so that the popover has its anchor by the time `facts` opens it.
    this.tap.set(tap);
    const { service, models } = this.kind();
    // Fetched on demand: only the service of the section at hand is asked for, not all three with
    // the component.
    const rows = this.injector.get<MyAccountsService | DirectOrderService | VisitService>(service);
    const count = await rows.countWhereP({ condition: 'AND', rules: [NOT_DELETED] });
    const dates = await Promise.all(models.map((model) => this.dates.latest(model)));
    // Takes the latest date of the models. A missing one becomes an empty string, which sorts
    // before any date: for visits, undefined and "2024-05-01" give "" and "2024-05-01", and the
    // last one wins. Comparing as text needs dates of one format with the year first. Each kind
    // has at least one model, so `at(-1)` finds something.
    const own = dates.map((date) => date ?? '').sort().at(-1)!; // prettier-ignore
    // A list that was always empty has no date of its own.
    const latest = own > this.dates.initial ? own : this.settings.state.utcLatestSyncDate;
    // Without any date the formatter is not called, and the empty string goes to the fact, which
    // has `common.never` as its `empty` text.
    this.facts.set({ count, latest: latest ? DateTimeHelper.relativeFromNow({ utcDateTimeString: latest }) : '' });
  }, 'resync');
}
