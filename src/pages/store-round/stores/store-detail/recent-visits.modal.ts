/*
 * Shows the recent visits of one account in a modal, one line for each visit with the day on which
 * its calendar event ended. The account's id comes in as an input, and `StoreVisitService` turns
 * it into the query that the paged list runs. Nothing is chosen here, so the modal closes without
 * a result.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { Visit } from '../../../../database/entities/visits/visit';
import { StoreVisitService } from '../../../../services/visits/store-visit.service';
import { LIVE_EVENT } from '../../../../services/visits/visit-joins';
import { nameColumn } from '../../../../shared/lists/list-column';
import { pagedList } from '../../../../shared/lists/paged-list';
import { PagedListComponent } from '../../../../shared/lists/paged-list.component';
import { shownText } from '../../../../shared/pages/field-value';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { ModalFrameComponent } from '../../../../shared/ui/modal-frame.component';

/** The days of the last year on which a store was visited, newest first. */
@Component({
  selector: 'app-recent-visits',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ModalFrameComponent, PagedListComponent],
  template: `<app-modal title="storeList.detail.form.recentVisits" (closed)="close()">
    <app-paged-list [searchable]="false" [list]="list" [columns]="columns" />
  </app-modal>`,
})
export class RecentVisitsModal {
  private readonly visits = inject(StoreVisitService);

  readonly accountId = input.required<number>();
  readonly close = closeOwnModal<never>();

  protected readonly columns = nameColumn<Visit>(({ calendar_event_end: end }) => shownText('day of time', end));
  protected readonly list = pagedList({
    service: this.visits,
    // The id is read inside the function, not while the field is set up: Angular throws when a
    // required input is read before it has been given a value.
    where: () => this.visits.recentOf(this.accountId()),
    relations: [LIVE_EVENT],
    tables: ['calendar_events'],
  });
}
