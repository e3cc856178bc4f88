/*
 * Lets the user pick one of the people whose manager_id is his own id, to narrow the plans of his
 * team. The list of names and the selection both go to the list modal, and whatever that closes
 * with is passed on to the opener. The reset button only clears the selection; the modal has to be
 * confirmed for it to take effect.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import type { User } from '../../../../database/entities/users/user';
import { UserService } from '../../../../services/users/user.service';
import { CurrentUser } from '../../../../session/current-user';
import { selectOne } from '../../../../shared/lists/selection';
import { ListModalComponent } from '../../../../shared/pickers/list-modal.component';
import { namesOf } from '../../../../shared/pickers/names-of';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';

/** Chooses one of those who report to the user, or nobody: closes with a list of one or none. */
@Component({
  selector: 'app-report-filter',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, ListModalComponent, TranslatePipe],
  template: `<app-list-modal
    title="visitPlanListFilter.title"
    searchHint="addAttendeesTALU.selectUsersPopup.searchUser"
    empty="addAttendeesTALU.selectUsersPopup.noUsersFound"
    confirm="common.buttons.ok"
    [list]="names.list"
    [columns]="names.columns"
    [selection]="selection"
    (closed)="close($event)"
  >
    <ion-button slot="actions" (click)="selection.clear()">{{ 'visitPlanListFilter.reset' | translate }}</ion-button>
  </app-list-modal>`,
})
export class ReportFilterModal {
  private readonly me = inject(CurrentUser);

  readonly chosen = input<User>();
  /**
   * The opener tells three results apart: a list with one user sets the filter, an empty list
   * lifts it, and undefined leaves it as it was.
   */
  readonly close = closeOwnModal<User[]>();

  /**
   * Gets the signal and not its value, because the input is not set yet while the fields are
   * initialised.
   */
  protected readonly selection = selectOne(this.chosen);
  protected readonly names = namesOf(inject(UserService), {
    name: 'fullname',
    // Reads the user's id whenever the rules are asked for, not once at creation.
    rules: () => [{ property: 'manager_id', operator: '=', value: this.me.user()?.id }],
  });
}
