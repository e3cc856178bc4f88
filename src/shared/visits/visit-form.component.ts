import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { SlotTimes } from '../../services/visits/time-slots';
import type { EditedValues } from '../pages/edited-values';
import { RecordCardsComponent } from '../pages/record-cards.component';
import type { RecordCard } from '../pages/record-field';
import { standardListChoices } from '../pages/standard-list-choices';
import { ChosenRowsComponent } from '../pickers/chosen-rows.component';
import { PickerService } from '../pickers/picker.service';
import { CardComponent } from '../ui/card.component';
import { ContactsSelectorModal, type NamedContact } from './contacts-selector.modal';
import { slotFields } from './slot-fields';
import { UsersSelectorModal, type NamedUser } from './users-selector.modal';

export interface VisitFormValues extends SlotTimes {
  subject: string;
  description: string;
  /** Ids as a JSON list. */
  activity_type_ids: string;
  users: NamedUser[];
  contacts: NamedContact[];
}

export const EMPTY_VISIT: VisitFormValues = {
  subject: '',
  description: '',
  activity_type_ids: '[]',
  start: '',
  end: '',
  users: [],
  contacts: [],
};

/** What a visit is about, when it takes place on its day, and who takes part. */
@Component({
  selector: 'app-visit-form',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, ChosenRowsComponent, RecordCardsComponent],
  template: `<app-record-cards [editor]="form()" [cards]="cards" />
    @if (form().record(); as visit) {
      <app-card>
        <app-chosen-rows
          label="addAttendeesTALU.contacts"
          [text]="contactName"
          [pick]="pickContacts"
          [readonly]="form().isReadonly()"
          [rows]="visit.contacts"
          (rowsChange)="form().merge({ contacts: $event })"
        />
        <app-chosen-rows
          label="addAttendeesTALU.users"
          [text]="userName"
          [pick]="pickUsers"
          [readonly]="form().isReadonly()"
          [rows]="visit.users"
          (rowsChange)="form().merge({ users: $event })"
        />
      </app-card>
    }`,
  styles: `
    app-chosen-rows + app-chosen-rows {
      margin-top: 12px;
    }
  `,
})
export class VisitFormComponent {
  private readonly pickers = inject(PickerService);
  private readonly activityTypes = standardListChoices('SelectionVisitActivityTypes');

  readonly form = input.required<EditedValues<VisitFormValues>>();
  /** Whose contacts can take part. */
  readonly accountId = input.required<number | null>();

  protected readonly cards: RecordCard<VisitFormValues>[] = [
    {
      fields: [
        { label: 'addAttendeesTALU.subject', name: 'subject', wide: true },
        { label: 'addAttendeesTALU.description', name: 'description', kind: 'long' },
        {
          label: 'visitDetail.selectVisitType',
          name: 'activity_type_ids',
          choices: () => this.activityTypes(),
          several: true,
        },
        ...slotFields<VisitFormValues>(),
      ],
    },
  ];
  protected readonly userName = ({ fullname }: NamedUser) => fullname || '–';
  protected readonly contactName = ({ full_name }: NamedContact) => full_name || '–';
  protected readonly pickUsers = (chosen: NamedUser[]) => this.pickers.open(UsersSelectorModal, { chosen });
  protected readonly pickContacts = (chosen: NamedContact[]) =>
    this.pickers.open(ContactsSelectorModal, { chosen, accountId: this.accountId() });
}
