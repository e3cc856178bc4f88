/*
 * Lists the people of a visit and lets the user add or remove them as long as `mayChangePeople`
 * allows it. The card keeps no list of its own: it shows the people in `open`, and after a change
 * it sends the visit and emits `changed`, so that its owner can pass in fresh data. Adding goes
 * through a modal, removing through a confirmation, and both end in `send`.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, removeCircleOutline } from 'ionicons/icons';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { VisitAttendeeService, type VisitPerson } from '../../../../services/visits/visit-attendee.service';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { CardComponent } from '../../../../shared/ui/card.component';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { currentDay } from '../../../../shared/ui/current-day';
import { RowComponent } from '../../../../shared/ui/row.component';
import { RowsComponent } from '../../../../shared/ui/rows.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { AddAttendeesModal } from '../../../../shared/visits/add-attendees.modal';
import type { OpenVisit } from './open-visit.service';
import { mayChangePeople } from './visit-days';

/** Who takes part in a visit. */
@Component({
  selector: 'app-attendee-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, IonButton, IonIcon, RowComponent, RowsComponent, TranslatePipe],
  template: `<app-card title="visitPlanningTalu.attendees">
    @if (mayChange()) {
      <ion-button slot="actions" size="small" fill="clear" [disabled]="adding.running()" (click)="adding.start()">
        <ion-icon slot="start" [icon]="icons.add" aria-hidden="true" />{{
          'visitPlanningTalu.addAttendees' | translate
        }}
      </ion-button>
    }
    <app-rows>
      @for (person of open().people; track person.uuids[0]) {
        <app-row>
          <span>{{ person.name || '–' }}</span>
          @if (mayChange()) {
            <ion-button
              slot="actions"
              fill="clear"
              [disabled]="removal.running()"
              [attr.aria-label]="('buttons.remove' | translate) + ' ' + person.name"
              (click)="removal.start(person)"
            >
              <ion-icon slot="icon-only" [icon]="icons.remove" aria-hidden="true" />
            </ion-button>
          }
        </app-row>
      }
    </app-rows>
  </app-card>`,
})
export class AttendeeCardComponent {
  private readonly attendees = inject(VisitAttendeeService);
  private readonly confirm = inject(ConfirmService);
  private readonly pickers = inject(PickerService);
  private readonly sending = inject(SavedRecordsService);
  private readonly today = currentDay();

  readonly open = input.required<OpenVisit>();
  readonly changed = output<void>();

  protected readonly icons = { add: addOutline, remove: removeCircleOutline };
  /**
   * Depends on the current day as well as on the visit, so the buttons can disappear while the
   * card is on screen.
   */
  protected readonly mayChange = computed(() => mayChangePeople(this.open().visit, this.today()));

  protected readonly adding = singleAction(async () => {
    const { uuid } = this.open().visit;
    // Asked again at the moment of the tap, since the day may have moved on since the button was
    // drawn. The modal gets the uuid of the visit, and if it closes without a result nothing is
    // sent and `changed` stays silent.
    if (this.mayChange() && (await this.pickers.open(AddAttendeesModal, { visitUuid: uuid }))) {
      await this.send();
    }
  }, 'visit-detail');
  /**
   * The running state is shared by the rows: while one person is being removed, the remove buttons
   * of the others are disabled too.
   */
  protected readonly removal = singleAction(async (person: VisitPerson) => {
    if (!(await this.confirm.askFor('visitPlanningTalu.message.dialog.removeAttendee', { destructive: true }))) return;
    // Takes the whole person and not one uuid, because a `VisitPerson` can stand for several, as
    // its `uuids` show.
    await this.attendees.leaveOut(person);
    await this.send();
  }, 'visit-detail');

  private async send(): Promise<void> {
    // Names the row of the visit, not those of the attendees. The event waits for this call: if it
    // fails, `changed` is not emitted.
    await this.sending.send({ table: 'visits', uuid: this.open().visit.uuid }, 'at once');
    this.changed.emit();
  }
}
