import { ChangeDetectionStrategy, Component, contentChild, input, output } from '@angular/core';
import { ListSearchComponent } from '../lists/list-search.component';
import type { PagedList } from '../lists/paged-list';
import { PagedListComponent } from '../lists/paged-list.component';
import { RowDirective } from '../lists/row.directive';
import { ModalFrameComponent } from '../ui/modal-frame.component';

/** A modal with a list to choose from; the search stays while the rows scroll. The content is one row, as in a list. */
@Component({
  selector: 'app-list-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListSearchComponent, ModalFrameComponent, PagedListComponent],
  template: `<app-modal [title]="title()" (closed)="closed.emit()">
    <app-list-search slot="top" [list]="list()" (searched)="start.scrollIntoView()" />
    <div #start></div>
    <app-paged-list
      [list]="list()"
      [searchable]="false"
      [row]="row()"
      [empty]="empty()"
      [loadingMore]="loadingMore()"
    />
  </app-modal>`,
  styles: `
    :host {
      display: contents;
    }
  `,
  host: { '[attr.title]': 'null' },
})
export class ListModalComponent<Row extends object> {
  readonly list = input.required<PagedList<Row>>();
  /** Translation keys. */
  readonly title = input.required<string>();
  readonly empty = input('');
  readonly loadingMore = input('message.info.loading');
  readonly closed = output<void>();

  protected readonly row = contentChild.required<RowDirective<Row>>(RowDirective);
}
