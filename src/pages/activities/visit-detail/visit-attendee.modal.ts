import { ChangeDetectionStrategy, Component, computed, inject, input, linkedSignal } from '@angular/core';
import { UtilityService } from '../../../core/utility.service';
import type { User } from '../../../database/entities/users/user';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { modelType } from '../../../services/system/model-type';
import { HAS_NOT_LEFT, UserService } from '../../../services/users/user.service';
import { VisitAttendeeService } from '../../../services/visits/visit-attendee.service';
import { selectOne } from '../../../shared/lists/selection';
import { standardListChoices } from '../../../shared/pages/standard-list-choices';
import { ListModalComponent } from '../../../shared/pickers/list-modal.component';
import { namesOf } from '../../../shared/pickers/names-of';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { SegmentsComponent } from '../../../shared/ui/segments.component';
import { singleAction } from '../../../shared/ui/single-action';

/** Adds a colleague to a visit. */
@Component({
  selector: 'modal-visit-attendee',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent, SegmentsComponent],
  template: `<app-list-modal
    title="attendees.form.label"
    confirm="buttons.save"
    loadingMore="attendees.message.info.loadingMore"
    needsChoice
    [list]="names.list"
    [columns]="names.columns"
    [selection]="selection"
    (closed)="$event ? adding.start($event[0]) : close()"
  >
    @if (types().length) {
      <app-segments slot="top" [segments]="types()" [(value)]="type" />
    }
  </app-list-modal>`,
})
export class VisitAttendeeModal {
  private readonly attendees = inject(VisitAttendeeService);
  private readonly sending = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);

  readonly visitUuid = input.required<string>();
  readonly close = closeOwnModal();

  private readonly choices = standardListChoices('SelectionAttendeeTypes');
  protected readonly types = computed(() =>
    this.choices().map(({ value, text }) => ({ value: value as number, label: text })),
  );
  protected readonly type = linkedSignal(computed(() => this.types()[0]?.value));
  protected readonly selection = selectOne<User>();
  protected readonly names = namesOf(inject(UserService), {
    name: 'fullname',
    rules: () => [{ property: 'id', operator: '!=', value: null }, HAS_NOT_LEFT],
  });

  protected readonly adding = singleAction(async ({ id }: User) => {
    const { uuid } = await this.attendees.upsertLocalP({
      targetable_type: modelType('Visit'),
      targetable_uuid: this.visitUuid(),
      attendable_type: modelType('User'),
      attendable_id: id,
      attendee_type_id: this.type() ?? null,
    });
    await this.sending.send({ table: 'attendees', uuid }, 'with the synchronisation');
    this.utility.presentI18nToast({ key: 'attendees.message.info.savedSucceed', color: 'success' });
    this.close();
  }, 'visit-attendee');
}
