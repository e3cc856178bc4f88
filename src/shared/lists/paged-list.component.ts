/*
 * Draws a paged list and tells it when to read. The list object holds the rows, the search term
 * and the state, and the template picks from its signals: rows while it is ready, otherwise the
 * panel for loading, failed or empty. Control runs the other way through calls on the same object:
 * entering and leaving with the page, loading again on retry, and loading more when the marker
 * below the rows comes into view. A row is drawn from the columns if there are some, and otherwise
 * from a template in the content or one handed in.
 */
import { NgTemplateOutlet } from '@angular/common';
import {
  afterRenderEffect,
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  contentChild,
  ElementRef,
  inject,
  input,
  viewChild,
  type OnInit,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { ListItemWords } from '../pipes/list-item-words';
import { BadgeComponent } from '../ui/badge.component';
import { ListStateComponent } from '../ui/list-state.component';
import { RowComponent } from '../ui/row.component';
import { RowsComponent } from '../ui/rows.component';
import { emptyText } from './empty-text';
import type { ListColumn, RowAction } from './list-column';
import { ListSearchComponent } from './list-search.component';
import { pageVisibility } from './page-visibility';
import type { PagedList } from './paged-list';
import { RowDirective } from './row.directive';
import type { Selection } from './selection';

/**
 * Search, rows and every state of a list. A table of `columns` says what a row shows, and `open` what a tap does. What
 * no table can say is the content: `<app-row *appRow="let account of list">`. With `cards` each row is a card. A button
 * with `slot="first-step"` is what an empty list offers. Reads when it is shown, and the next page when its end nears.
 */
@Component({
  selector: 'app-paged-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BadgeComponent,
    IonButton,
    IonIcon,
    IonSpinner,
    ListSearchComponent,
    ListStateComponent,
    NgTemplateOutlet,
    RowComponent,
    RowsComponent,
    TranslatePipe,
  ],
  template: `@if (searchable()) {
      <app-list-search [list]="list()" [hint]="searchHint()" />
    }
    <p class="spoken" role="status">
      @if (list().term() && rowsShown()) {
        {{ 'lists.found' | translate: { count: list().total() ?? '' } }}
      }
    </p>
    @if (rowsShown()) {
      <app-rows
        [columns]="columns()"
        [cards]="cards()"
        [buttons]="actions().length"
        [class.searching]="list().isSearching()"
      >
        @for (row of list().rows(); track list().key(row)) {
          @if (columns().length) {
            <app-row
              [still]="!selection() && !open()"
              [checked]="selection()?.has(row)"
              [ofOne]="selection()?.ofOne"
              (tapped)="tap(row)"
            >
              @let shown = words.in(row);
              @for (column of columns(); track column; let isFirst = $first) {
                @let given = column.value(shown);
                @let isFact = column.phone === 'fact' && (given ?? '') !== '';
                <span
                  [attr.detail]="column.phone === 'detail' ? '' : null"
                  [attr.fact]="isFact ? '' : null"
                  [attr.end]="column.phone === 'end' || column.tone ? '' : null"
                  [attr.line]="column.line"
                  [attr.wide]="column.wideOnly && ''"
                >
                  @let key = given ? column.isKey && '' + given : column.empty;
                  @let value = key ? (key | translate) : given;
                  @if (isFirst) {
                    <strong>{{ value }}</strong>
                  } @else if (!column.tone) {
                    @if (isFact) {
                      <span class="label">{{ column.label | translate }}: </span>
                    }
                    {{ value }}
                  } @else if (value) {
                    <app-badge [tone]="column.tone(row)">{{ value }}</app-badge>
                  }
                  @if (column.note?.(row); as note) {
                    <small>{{ note }}</small>
                  }
                </span>
              }
              @if (actions().length) {
                <div slot="actions" class="beside">
                  @for (action of actions(); track action) {
                    @if (action.isOffered?.(row) ?? true) {
                      <ion-button fill="clear" [attr.aria-label]="action.label | translate" (click)="action.run(row)">
                        <ion-icon slot="icon-only" [icon]="action.icon" aria-hidden="true" />
                      </ion-button>
                    }
                  }
                </div>
              }
            </app-row>
          } @else {
            <ng-container [ngTemplateOutlet]="template()" [ngTemplateOutletContext]="{ $implicit: row }" />
          }
        }
      </app-rows>
      @if (list().moreFailed()) {
        <div class="end" role="alert">
          {{ 'lists.failed' | translate }}
          <ion-button fill="clear" size="small" (click)="list().loadMore()">{{
            'buttons.retry' | translate
          }}</ion-button>
        </div>
      } @else if (list().hasMore()) {
        <div class="end">
          <i #end></i>
          <ion-spinner aria-hidden="true" />{{ loadingMore() | translate }}
        </div>
      }
    } @else {
      <app-list-state
        [state]="list().state()"
        [text]="list().state() === 'empty' ? emptyText() : ''"
        (retry)="list().load()"
      >
        <ng-content select="[slot=first-step]" />
      </app-list-state>
    }`,
  styleUrl: './paged-list.component.scss',
})
export class PagedListComponent<Row extends object> implements OnInit {
  /**
   * Required, so reading it before the inputs are set would throw. The constructor therefore
   * touches it only inside callbacks, which run later.
   */
  readonly list = input.required<PagedList<Row>>();
  readonly searchable = input(true);
  readonly columns = input<ListColumn<Row>[]>([]);
  /**
   * Drawn only beside columns. A row that comes from a template shows none of these buttons.
   */
  readonly actions = input<RowAction<Row>[]>([]);
  /**
   * Without this and without a selection the rows are marked as still, since a tap has nothing to
   * do.
   */
  readonly open = input<(row: Row) => unknown>();
  /** Given, a tap ticks a row instead. */
  readonly selection = input<Selection<Row>>();
  readonly cards = input(false, { transform: booleanAttribute });
  /** Translation keys. */
  readonly searchHint = input('forms.placeholders.search');
  /**
   * Shown only in the state 'empty', and not before the first synchronisation, when the arriving
   * text takes its place.
   */
  readonly empty = input('');
  readonly loadingMore = input('message.info.loading');
  /** For a component that passes its own content on. */
  readonly row = input<RowDirective<Row>>();

  /**
   * What it makes of a row goes to the value function of a column only. Notes, tones and actions
   * get the row itself, so an action works on the very object that the list holds.
   */
  protected readonly words = inject(ListItemWords);
  private readonly ownRow = contentChild<RowDirective<Row>>(RowDirective);
  /**
   * Present only while more rows remain and the last page has not failed. After a failure it is
   * gone, so nothing loads by itself until the user retries.
   */
  private readonly end = viewChild<ElementRef<HTMLElement>>('end');
  /**
   * A row handed in goes before one found in the content. The fallback is null, which the template
   * outlet takes as nothing to draw.
   */
  protected readonly template = computed(() => (this.row() ?? this.ownRow())?.template ?? null);
  /**
   * A failed further page leaves the state at ready, so the rows stay and only the line below them
   * changes.
   */
  protected readonly rowsShown = computed(() => this.list().state() === 'ready');

  /**
   * The input signal itself is passed, not its value, so a key that is set or changed later is
   * still followed.
   */
  protected readonly emptyText = emptyText(this.empty);

  /**
   * Both calls need the injection context of the constructor. The visibility callbacks ask for the
   * list anew each time, so they reach the one that is bound at that moment.
   */
  constructor() {
    pageVisibility(
      () => void this.list().enter(),
      () => this.list().leave(),
    );
    // Observed anew after each page: one that does not fill the screen must bring the next without a scroll.
    afterRenderEffect((onCleanup) => {
      const end = this.end()?.nativeElement;
      const list = this.list();
      // Read only to make the effect depend on the rows. An observer reports once when it starts
      // and then only on changes: if 20 rows leave the marker in view, the old observer stays
      // silent, while a new one reports it and brings the next page.
      list.rows();
      if (!end) return;
      const observer = new IntersectionObserver((seen) => {
        if (seen.some(({ isIntersecting }) => isIntersecting)) void list.loadMore();
      });
      observer.observe(end);
      // Runs before the effect runs again and when the component is destroyed, so no older
      // observer can ask for pages too.
      onCleanup(() => observer.disconnect());
    });
  }

  ngOnInit(): void {
    // The visibility callbacks tell only of changes, so a list outside a page, or one created
    // after its page came into view, would otherwise never begin to read.
    void this.list().enter();
  }

  protected tap(row: Row): void {
    // The selection goes first, so a list that is given both never opens a row while it is used
    // for ticking.
    const selection = this.selection();
    if (selection) selection.toggle(row);
    else this.open()?.(row);
  }
}
