/*
 * Shows catalogue items in a modal, narrowed first by the search and then by the favourites, and
 * drawn in batches. It loads and stores no items itself: the parent passes them in with their
 * loading state and reacts to the outputs. When no row is left, a state with a fitting text takes
 * the place of the list. The host removes its own title attribute, because a title written as a
 * plain attribute would otherwise stay on the element and show as a tooltip in the browser.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { eyeOutline } from 'ionicons/icons';
import type { SyncableEntity } from '../../../database/entity';
import type { BookmarkService } from '../../../services/specifications/bookmark.service';
import { drawnInBatches } from '../../../shared/lists/drawn-in-batches';
import { FilterByPropertiesPipe } from '../../../shared/pipes/filter-by-properties.pipe';
import { ListStateComponent, type ListState } from '../../../shared/ui/list-state.component';
import { ModalFrameComponent } from '../../../shared/ui/modal-frame.component';
import { RowComponent } from '../../../shared/ui/row.component';
import { RowsComponent } from '../../../shared/ui/rows.component';
import { Favourites, type Item } from '../favourites/favourites';
import { HeartComponent } from '../favourites/heart.component';
import { SearchFieldComponent } from '../../../shared/ui/search-field.component';

/**
 * A modal with what the catalogue offers, to search and to narrow down to the user's favourites. `slot="top"` stands
 * above the search, `slot="footer"` at the bottom.
 */
@Component({
  selector: 'app-catalogue-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    HeartComponent,
    IonButton,
    IonIcon,
    SearchFieldComponent,
    ListStateComponent,
    ModalFrameComponent,
    RowComponent,
    RowsComponent,
    TranslatePipe,
  ],
  template: `<app-modal [title]="title()" [closeText]="closeText()" (closed)="closed.emit()">
    <div slot="top">
      @if (heading(); as heading) {
        <h2>{{ heading }}</h2>
      }
      <ng-content select="[slot=top]" />
      <div class="search">
        <app-search-field (typed)="term.set($event.trim())" />
        <app-heart [favourites]="favourites" />
      </div>
    </div>
    @if (shown().length) {
      <app-rows>
        @for (item of drawn(); track item.id) {
          <app-row (tapped)="chosen.emit(item)">
            <span>
              <strong>{{ item.name }}</strong>
              <small>{{ item.code }}</small>
            </span>
            @if (informs()) {
              <ion-button
                slot="actions"
                fill="clear"
                [attr.aria-label]="('sections.info' | translate) + ' ' + item.name"
                (click)="informed.emit(item)"
              >
                <ion-icon slot="icon-only" aria-hidden="true" [icon]="eyeIcon" />
              </ion-button>
            }
            <app-heart slot="actions" [favourites]="favourites" [item]="item" />
          </app-row>
        }
      </app-rows>
    } @else {
      <app-list-state [state]="shownState()" [text]="emptyText()" (retry)="retry.emit()" />
    }
    <ng-content select="[slot=footer]" ngProjectAs="[slot=footer]" />
  </app-modal>`,
  styles: `
    :host {
      display: contents;
    }
    h2 {
      margin: 0 0 12px;
      font-size: 1.125rem;
      font-weight: 650;
    }
    .search {
      display: flex;
      align-items: flex-start;
    }
    .search app-heart {
      margin-top: 8px;
    }
    ion-icon {
      color: var(--muted);
    }
  `,
  host: { '[attr.title]': 'null' },
})
export class CatalogueModalComponent<Row extends Item> {
  /**
   * Made by hand because it is called in code; a pipe used this way needs no entry in `imports`.
   */
  private readonly filter = new FilterByPropertiesPipe();

  /** Translation keys. */
  readonly title = input.required<string>();
  readonly closeText = input('buttons.close');
  /** What it is chosen for, as a text. */
  readonly heading = input<string | null>();
  /**
   * The whole offer, not yet searched. Its length tells an empty catalogue from a search or a
   * filter that leaves nothing.
   */
  readonly items = input.required<readonly Row[]>();
  /** What stands in place of rows when there are no items. */
  readonly state = input.required<ListState>();
  /**
   * Limited to the string keys of the row type, so a misspelt column does not compile.
   */
  readonly searchColumns = input.required<(keyof Row & string)[]>();
  readonly bookmarks = input.required<BookmarkService<SyncableEntity>>();
  /** Translation keys: why there is nothing, or no favourite among what there is. */
  readonly noItems = input.required<string>();
  readonly noFavourites = input.required<string>();
  /** Whether an item has more to tell: then `informed` asks for it. */
  readonly informs = input(false, { transform: booleanAttribute });
  /**
   * Choosing does not close the modal, so a parent can let the user choose several items in a row.
   * Closing it is up to the parent.
   */
  readonly chosen = output<Row>();
  readonly informed = output<Row>();
  readonly retry = output<void>();
  /**
   * Passes on the wish to close from the frame. The modal stays until the parent acts on it.
   */
  readonly closed = output<void>();

  protected readonly eyeIcon = eyeOutline;
  /**
   * Trimmed in the template before it is set, so a search of only spaces counts as no search.
   */
  protected readonly term = signal('');
  /**
   * Gets a function and not the bookmarks themselves: a required input has no value yet while the
   * fields are initialised, and reading it then would throw.
   */
  protected readonly favourites: Favourites = new Favourites(() => this.bookmarks());
  /**
   * Kept apart from `shown`, since the state below has to know whether the search or the
   * favourites left nothing.
   */
  private readonly found = computed(() => this.filter.transform(this.items(), this.term(), this.searchColumns()));
  protected readonly shown = computed(() => this.favourites.shownOf(this.found()));
  protected readonly drawn = drawnInBatches(() => this.shown());
  /**
   * Matters only when no row is shown. Without items it passes on the parent's state, with 'ready'
   * turned into 'empty'. With items, a search that finds none gives 'no-match'. If 12 items are
   * there, the search finds 3 and none of these is a favourite, it is 'empty' again, this time
   * because of the favourites.
   */
  protected readonly shownState = computed(() => {
    if (!this.items().length) return this.state() === 'ready' ? 'empty' : this.state();
    return this.found().length ? 'empty' : 'no-match';
  });
  /**
   * Only 'empty' gets a text from here, and the number of items picks it. In the example of 12
   * items it is `noFavourites`; with no items at all it is `noItems`.
   */
  protected readonly emptyText = computed(() => {
    if (this.shownState() !== 'empty') return '';
    return this.items().length ? this.noFavourites() : this.noItems();
  });
}
