/*
 * Loads one store by the uuid in its input and shows it with its position, its details and a way
 * to the map. The loaded record is the shared source: the position, the count of visits and the
 * footer all read it and fill in once it has arrived. The count goes into the cards, whose visits
 * field opens the list of recent visits.
 */
import { ChangeDetectionStrategy, Component, effect, inject, input, untracked } from '@angular/core';
import { navigateOutline } from 'ionicons/icons';
import { AccountStoreService } from '../../../../services/accounts/account-store.service';
import { type Store, STORE_DETAIL_RELATIONS } from '../../../../services/accounts/stores';
import { StoreVisitService } from '../../../../services/visits/store-visit.service';
import { MapViewModal } from '../../../../shared/accounts/map-view.modal';
import { storePosition } from '../../../../shared/accounts/store-position';
import { StorePositionComponent } from '../../../../shared/accounts/store-position.component';
import { liveRead } from '../../../../shared/lists/live-read';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../../shared/pages/record-editor';
import { RecordPageComponent } from '../../../../shared/pages/record-page.component';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { CardComponent } from '../../../../shared/ui/card.component';
import { RecentVisitsModal } from './recent-visits.modal';
import { storeCards } from './store-cards';

/** A store, and how far the user is from it. Only its position is changed here. */
@Component({
  selector: 'app-store-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ActionBarComponent,
    ActionComponent,
    CardComponent,
    RecordCardsComponent,
    RecordPageComponent,
    StorePositionComponent,
  ],
  template: `<app-record-page
    title="storeList.detail.label.storeDetail"
    [editor]="editor"
    [name]="editor.record()?.name"
  >
    <app-card><app-store-position [position]="position" /></app-card>
    <app-record-cards [editor]="editor" [cards]="cards" />
    @if (editor.record(); as store) {
      <app-action-bar slot="footer">
        <app-action label="visitExecution.checkIn.mapView" [icon]="mapIcon" (tapped)="openMap(store)" />
      </app-action-bar>
    }
  </app-record-page>`,
})
export class StoreDetailPage {
  private readonly pickers = inject(PickerService);
  private readonly visits = inject(StoreVisitService);

  readonly uuid = input.required<string>();

  protected readonly mapIcon = navigateOutline;
  protected readonly editor = recordEditor<Store>({
    service: inject(AccountStoreService),
    relations: STORE_DETAIL_RELATIONS,
    readonly: () => true,
  });
  /**
   * The store is passed as a function, because no record has been loaded yet when this field is
   * set up.
   */
  protected readonly position = storePosition({ store: () => this.editor.record() });
  /**
   * Without a record there is no id, and the count is 0 without a query. Calendar events are named
   * beside visits because the visits shown take their day from them.
   */
  private readonly recentVisits = liveRead({
    read: async () => {
      const id = this.editor.record()?.id;
      return id ? this.visits.countLatestByAccount(id) : 0;
    },
    tables: ['visits', 'calendar_events'],
  });
  /**
   * Must stay a field initializer, since `storeCards` injects a service. The count is passed as a
   * function so that the cards read its current value, with 0 standing in until the first read is
   * done.
   */
  protected readonly cards = storeCards(
    () => this.recentVisits.value() ?? 0,
    ({ id }) => this.pickers.open(RecentVisitsModal, { accountId: id! }),
  );

  constructor() {
    // The effect runs once the required input is set, and again if the same page gets another
    // uuid. Only `uuid` is tracked: without `untracked`, signals read while loading would become
    // dependencies too, and a change in one of them could start the load again.
    effect(() => {
      const uuid = this.uuid();
      untracked(() => void this.editor.load(uuid));
    });
  }

  /**
   * The map takes a list of accounts; from here it gets just this one.
   */
  protected openMap({ id }: Store): void {
    void this.pickers.open(MapViewModal, { accountIds: [id!] });
  }
}
