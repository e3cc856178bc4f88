/*
 * Edits a template that keeps an ordered list of store ids for each weekday. The chosen day picks
 * its ids from the record in the editor, a local read finds the stores for them, and the rows are
 * the ids matched with that read. Adding, removing and reordering each make a new list of ids and
 * merge the whole week into the record, from which the ids are then worked out again. The rows are
 * therefore never changed directly.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, closeOutline } from 'ionicons/icons';
import type { VisitPlanTemplate } from '../../../../database/entities/visits/visit-plan-template';
import { NOT_DELETED } from '../../../../database/where-query';
import { AccountStoreService } from '../../../../services/accounts/account-store.service';
import { MAIN_ADDRESS, MAIN_CONTACT, type Store } from '../../../../services/accounts/stores';
import { VisitPlanTemplateService } from '../../../../services/visits/visit-plan-template.service';
import { CurrentUser } from '../../../../session/current-user';
import { liveRead } from '../../../../shared/lists/live-read';
import { ReorderListComponent } from '../../../../shared/lists/reorder-list.component';
import { RowDirective } from '../../../../shared/lists/row.directive';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../../shared/pages/record-editor';
import type { RecordCard } from '../../../../shared/pages/record-field';
import { RecordPageComponent } from '../../../../shared/pages/record-page.component';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { CardComponent } from '../../../../shared/ui/card.component';
import { FactComponent } from '../../../../shared/ui/fact.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { WeekBarComponent } from '../../../../shared/ui/week-bar.component';
import { weekOf } from '../../../../shared/ui/week-days';
import { AddStoreModal } from '../add-store.modal';

/**
 * Numbered as in the stored details. Each change writes all seven, in this order.
 */
const WEEKDAYS = [1, 2, 3, 4, 5, 6, 7];
/** Any week, Monday first: only its weekdays are shown. */
const WEEK = weekOf('2024-01-01', 1);

/** A store of the template, or only the id of one that is no longer here. */
type PlannedStore = Partial<Store> & Pick<Store, 'id'>;

/** A named week of stores. It is saved when the screen is left; without a name or any store it cannot be. */
@Component({
  selector: 'page-template-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    FactComponent,
    IonButton,
    IonIcon,
    ListStateComponent,
    RecordCardsComponent,
    RecordPageComponent,
    ReorderListComponent,
    RowComponent,
    RowDirective,
    TranslatePipe,
    WeekBarComponent,
  ],
  template: `<app-record-page title="templateList.detail.label" [editor]="editor">
    <app-record-cards [editor]="editor" [cards]="cards" />
    <app-week-bar weekdaysOnly [days]="week" [(day)]="day" />
    <app-card title="templateList.assignedStores">
      <ion-button slot="actions" size="small" fill="clear" (click)="add()">
        <ion-icon slot="start" [icon]="icons.addOutline" aria-hidden="true" />{{ 'addStores.label' | translate }}
      </ion-button>
      @if (shown().length) {
        <app-reorder-list [rows]="shown()" (reordered)="order($event)">
          <app-row *appRow="let store of shown()">
            <div>
              @if (store.uuid) {
                <strong>{{ store.name }}</strong>
                <app-fact label="addStores.address" [value]="store.address_address" empty="addStores.addressMissing" />
                <app-fact label="addStores.contactPerson" [value]="store.contact_full_name" />
              } @else {
                <span class="invalid">{{ 'templateList.invalidStore' | translate }}</span>
              }
            </div>
            <ion-button
              slot="actions"
              fill="clear"
              [attr.aria-label]="('buttons.remove' | translate) + ' ' + (store.name ?? '')"
              (click)="remove(store)"
            >
              <ion-icon slot="icon-only" [icon]="icons.closeOutline" aria-hidden="true" />
            </ion-button>
          </app-row>
        </app-reorder-list>
      } @else if (!ids().length) {
        <app-list-state state="empty" text="templateList.noStores" />
      } @else {
        <app-list-state [state]="stores.state()" (retry)="stores.reload()" />
      }
    </app-card>
  </app-record-page>`,
  styles: `
    .invalid {
      color: var(--bad);
    }
  `,
})
export class TemplateDetailPage {
  private readonly me = inject(CurrentUser);
  private readonly pickers = inject(PickerService);
  private readonly accounts = inject(AccountStoreService);

  /** None for a new template. */
  readonly uuid = input<string>();

  protected readonly icons = { addOutline, closeOutline };
  protected readonly week = WEEK;
  protected readonly cards: RecordCard<VisitPlanTemplate>[] = [
    { fields: [{ label: 'templateList.form.templateName', name: 'name', wide: true }] },
  ];
  protected readonly editor = recordEditor({
    service: inject(VisitPlanTemplateService),
    alwaysEdited: true,
    savesWhenLeft: true,
    required: ['name', 'working_days'],
    question: 'templateList.message.dialog.leavePage',
  });

  protected readonly day = signal<string | undefined>(WEEK[0]);
  /**
   * The third date of the week has index 2 and gives weekday 3. A day outside the week gives 0,
   * which fits no entry and so leaves the list of ids empty.
   */
  private readonly weekday = computed(() => WEEK.indexOf(this.day()!) + 1);
  /**
   * Also an empty list while no record is loaded, so that those who use it need no check.
   */
  protected readonly ids = computed(
    () => this.editor.record()?.weekdays?.find(({ weekday }) => weekday === this.weekday())?.account_ids ?? [],
  );
  protected readonly stores = liveRead({
    read: async () => {
      // Taken once before the wait, so that the query and the ids returned with its result are the
      // same list.
      const ids = this.ids();
      const rules = [NOT_DELETED, { property: 'id', operator: 'in', value: ids }];
      const found: Store[] = await this.accounts.findLocalWhereP({ condition: 'AND', rules }, [
        MAIN_ADDRESS,
        MAIN_CONTACT,
      ]);
      // The ids go along because the map alone cannot tell a store that is gone from one that was
      // not asked for.
      return { ids, byId: new Map(found.map((store) => [store.id, store])) };
    },
    tables: ['accounts', 'addresses', 'contacts'],
  });
  /** The stores in the order of the template. Before them those that are no longer here and have to be removed. */
  protected readonly shown = computed((): PlannedStore[] => {
    const read = this.stores.value();
    if (!read) return [];
    const found = (id: number) => read.byId.get(id);
    // An id added since the last read is held back until the next one, or it would briefly appear
    // as a missing store. An id removed since then disappears at once.
    const ids = this.ids().filter((id) => read.ids.includes(id));
    const missing = ids.filter((id) => !found(id)).map((id) => ({ id }));
    // With the ids 11, 5 and 12, of which only 5 is found, the rows are 12, 11, 5.
    return [...missing.reverse(), ...ids.flatMap((id) => found(id) ?? [])];
  });

  constructor() {
    // The input has no value yet while the constructor runs, so it is read in an effect, which
    // also follows a later change of the uuid.
    effect(() => {
      const uuid = this.uuid();
      // Only the uuid may start this again. Without untracked, the user read in createTemplate
      // would count as well, and a change there would put an empty template in place of what was
      // typed.
      untracked(() => {
        if (uuid) void this.editor.load(uuid);
        else this.createTemplate();
      });
    });
  }

  protected async add(): Promise<void> {
    const chosen = await this.pickers.open(AddStoreModal, { visitPlanStores: this.ids() });
    // The ids are read again after the dialog, and the chosen stores go to the end of the day.
    // Closing it without a choice changes nothing.
    if (chosen) this.plan([...this.ids(), ...chosen.map(({ id }) => id!)]);
  }

  protected remove(store: PlannedStore): void {
    // Starts from the ids and not from the rows, so stores that are not shown yet are kept.
    this.plan(this.ids().filter((id) => id !== store.id));
  }

  /** What was added a moment ago may not stand among the rows yet. */
  protected order(stores: PlannedStore[]): void {
    const ordered = stores.map(({ id }) => id!);
    // With the ids 5, 7 and 8 and only 5 and 7 shown, a swap gives 7, 5 and then 8. Without the
    // second part, 8 would be lost.
    this.plan([...ordered, ...this.ids().filter((id) => !ordered.includes(id))]);
  }

  /**
   * Takes the complete list for the chosen day and replaces the old one. The other days keep their
   * entries, and a day without an entry gets an empty one.
   */
  private plan(account_ids: number[]): void {
    const before = this.editor.record()?.weekdays ?? [];
    const weekdays = WEEKDAYS.map((weekday) =>
      weekday === this.weekday()
        ? { weekday, account_ids }
        : (before.find((day) => day.weekday === weekday) ?? { weekday, account_ids: [] }),
    );
    // The week is stored as JSON text in one field, so it is always merged as a whole.
    this.editor.merge({ details: JSON.stringify(weekdays) });
  }

  private createTemplate(): void {
    // All seven days exist from the start, each without stores.
    const details = JSON.stringify(WEEKDAYS.map((weekday) => ({ weekday, account_ids: [] })));
    this.editor.create({ name: '', owner_id: this.me.user()?.id, details });
  }
}
