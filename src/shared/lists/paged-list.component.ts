import { NgTemplateOutlet } from '@angular/common';
import {
  afterRenderEffect,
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
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { JobQueueStateService } from '../../sync/queue/job-queue-state.service';
import { SyncSection } from '../../sync/sync-section';
import { ListStateComponent } from '../ui/list-state.component';
import { RowsComponent } from '../ui/rows.component';
import { ListSearchComponent } from './list-search.component';
import { pageVisibility } from './page-visibility';
import type { PagedList } from './paged-list';
import { RowDirective } from './row.directive';

/**
 * Search, rows and every state of a list. The content is one row: `<app-row *appRow="let account of list">`; a button
 * with `slot="first-step"` is what an empty list offers. Reads when it is shown, and the next page when its end nears.
 */
@Component({
  selector: 'app-paged-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    IonButton,
    IonSpinner,
    ListSearchComponent,
    ListStateComponent,
    NgTemplateOutlet,
    RowsComponent,
    TranslatePipe,
  ],
  template: `@if (searchable()) {
      <app-list-search [list]="list()" />
    }
    <p class="spoken" role="status">
      @if (list().term() && rowsShown()) {
        {{ 'lists.found' | translate: { count: list().total() ?? '' } }}
      }
    </p>
    @if (rowsShown()) {
      <app-rows [head]="head()" [widths]="widths()" [class.searching]="list().isSearching()">
        @for (row of list().rows(); track list().key(row)) {
          <ng-container [ngTemplateOutlet]="template()" [ngTemplateOutletContext]="{ $implicit: row }" />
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
      <app-list-state [state]="state()" [text]="state() === 'empty' ? emptyText() : ''" (retry)="list().load()">
        <ng-content select="[slot=first-step]" />
      </app-list-state>
    }`,
  styleUrl: './paged-list.component.scss',
})
export class PagedListComponent<Row extends object> implements OnInit {
  readonly list = input.required<PagedList<Row>>();
  readonly searchable = input(true);
  /** Column names and their widths, as `app-rows` takes them. */
  readonly head = input<string[]>([]);
  readonly widths = input('');
  /** Translation keys. */
  readonly empty = input('');
  readonly loadingMore = input('message.info.loading');
  /** For a component that passes its own content on. */
  readonly row = input<RowDirective<Row>>();

  private readonly ownRow = contentChild<RowDirective<Row>>(RowDirective);
  private readonly end = viewChild<ElementRef<HTMLElement>>('end');
  protected readonly template = computed(() => (this.row() ?? this.ownRow())?.template ?? null);
  protected readonly rowsShown = computed(() => this.list().state() === 'ready');
  protected readonly state = computed(() => {
    const state = this.list().state();
    return state === 'ready' ? 'loading' : state;
  });

  private readonly runningJob = toSignal(inject(JobQueueStateService).jobLabel$);
  /** "Nothing here" would be wrong as long as the first rows are on their way. */
  protected readonly emptyText = computed(() =>
    this.runningJob() === SyncSection.FIRST ? 'lists.arriving' : this.empty(),
  );

  constructor() {
    pageVisibility(
      () => void this.list().enter(),
      () => this.list().leave(),
    );
    // Observed anew after each page: one that does not fill the screen must bring the next without a scroll.
    afterRenderEffect((onCleanup) => {
      const end = this.end()?.nativeElement;
      const list = this.list();
      list.rows();
      if (!end) return;
      const observer = new IntersectionObserver((seen) => {
        if (seen.some(({ isIntersecting }) => isIntersecting)) void list.loadMore();
      });
      observer.observe(end);
      onCleanup(() => observer.disconnect());
    });
  }

  ngOnInit(): void {
    void this.list().enter();
  }
}
