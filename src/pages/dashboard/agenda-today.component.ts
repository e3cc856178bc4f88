/*
 * Draws the agenda of the given day as a column of visit cards. The rows come from VisitLists
 * through a live read, pass through drawnInBatches and reach the template from there. As long as
 * the read has no value, its state is shown instead, with a retry that reloads it.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { callOutline } from 'ionicons/icons';
import type { Visit } from '../../database/entities/visits/visit';
import { VisitLists } from '../../services/visits/visit-lists.service';
import { drawnInBatches } from '../../shared/lists/drawn-in-batches';
import { liveRead } from '../../shared/lists/live-read';
import { ListStateComponent } from '../../shared/ui/list-state.component';
import { RowComponent } from '../../shared/ui/row.component';
import { RowsComponent } from '../../shared/ui/rows.component';
import { isLost, VisitCardComponent, type AgendaVisit } from '../../shared/visits/visit-card.component';

/**
 * The agenda rows also carry the contact's name and phone. Either may be missing, so the template
 * tests the phone before it draws the icon.
 */
type TodaysVisit = Visit &
  AgendaVisit & {
    contact_full_name?: string | null;
    contact_phone?: string | null;
  };

/** The user's visits of the day, in their order. A day without any needs no words. */
@Component({
  selector: 'app-agenda-today',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonIcon, ListStateComponent, RowComponent, RowsComponent, VisitCardComponent],
  template: `@if (visits.value()) {
      <app-rows cards>
        @for (visit of drawn(); track visit.uuid) {
          <app-row [link]="isLost(visit) ? null : ['/sfa-talu/visit-detail', visit.uuid]">
            <app-visit-card [visit]="visit">
              <div class="contact">
                <small>{{ visit.contact_full_name }}</small>
                @if (visit.contact_phone) {
                  <ion-icon [icon]="phone" aria-hidden="true" />
                }
              </div>
              <div class="subject">{{ visit.calendar_event_subject }}</div>
            </app-visit-card>
          </app-row>
        }
      </app-rows>
    } @else {
      <app-list-state [state]="visits.state()" (retry)="visits.reload()" />
    }`,
  styles: `
    .contact {
      display: flex;
      gap: 8px;
      align-items: center;
      justify-content: space-between;
    }
    ion-icon {
      flex: none;
      color: var(--link);
      font-size: 1.125rem;
    }
    .subject {
      display: -webkit-box;
      overflow: hidden;
      margin-top: 2px;
      color: var(--minor);
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
  `,
})
export class AgendaTodayComponent {
  private readonly service = inject(VisitLists);

  /**
   * Read inside the function given to liveRead, not while the fields are set up: a required input
   * throws when it is read before it is bound.
   */
  readonly day = input.required<string>();

  /**
   * A template reaches just the members of its class, hence this field for an imported function. A
   * lost visit gets null in place of a link.
   */
  protected readonly isLost = isLost;
  protected readonly phone = callOutline;
  protected readonly visits = liveRead<TodaysVisit[]>({
    read: () => this.service.findSfaPeriodAgenda({ date: this.day() }),
    tables: ['visits', 'calendar_events', 'accounts', 'contacts'],
  });
  /**
   * The fallback covers the time before the first value. An empty array is truthy, so a day
   * without visits takes the template's first branch and draws no rows, rather than the list
   * state.
   */
  protected readonly drawn = drawnInBatches(() => this.visits.value() ?? []);
}
