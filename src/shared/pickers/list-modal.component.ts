import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  contentChild,
  input,
  output,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import type { ListColumn } from '../lists/list-column';
import { ListSearchComponent } from '../lists/list-search.component';
import type { PagedList } from '../lists/paged-list';
import { PagedListComponent } from '../lists/paged-list.component';
import { RowDirective } from '../lists/row.directive';
import type { Selection } from '../lists/selection';
import { ModalFrameComponent } from '../ui/modal-frame.component';

/**
 * A modal with a list to choose from; the search stays while the rows scroll. A tap on a row chooses it: `open`. With a
 * `selection` taps tick rows, and a button closes with them: `closed` then gives the rows, else nothing. What a row
 * shows is told as in `app-paged-list`. `slot="top"` stands above the search, `slot="actions"` at the end of the header.
 */
@Component({
  selector: 'app-list-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, ListSearchComponent, ModalFrameComponent, PagedListComponent, TranslatePipe],
  template: `<app-modal [title]="title()" (closed)="closed.emit(undefined)">
    <ng-content select="[slot=actions]" ngProjectAs="[slot=actions]" />
    <ng-content select="[slot=top]" ngProjectAs="[slot=top]" />
    <app-list-search slot="top" [list]="list()" [hint]="searchHint()" (searched)="start.scrollIntoView()" />
    <div #start></div>
    <app-paged-list
      [list]="list()"
      [searchable]="false"
      [columns]="columns()"
      [open]="open()"
      [selection]="selection()"
      [cards]="cards()"
      [row]="row()"
      [empty]="empty()"
      [loadingMore]="loadingMore()"
    />
    @if (selection(); as selection) {
      <ion-button
        slot="footer"
        expand="block"
        [disabled]="needsChoice() && !chosen()"
        (click)="closed.emit(selection.rows())"
      >
        {{ confirm() | translate }}
        @if (!selection.ofOne && chosen()) {
          ({{ chosen() }})
        }
      </ion-button>
    }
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
  readonly columns = input<ListColumn<Row>[]>([]);
  readonly open = input<(row: Row) => unknown>();
  readonly selection = input<Selection<Row>>();
  /** The button waits until something is chosen. */
  readonly needsChoice = input(false, { transform: booleanAttribute });
  readonly cards = input(false, { transform: booleanAttribute });
  /** Translation keys. */
  readonly title = input.required<string>();
  readonly confirm = input('buttons.select');
  readonly searchHint = input('forms.placeholders.search');
  readonly empty = input('');
  readonly loadingMore = input('message.info.loading');
  readonly closed = output<Row[] | undefined>();

  protected readonly row = contentChild<RowDirective<Row>>(RowDirective);
  protected readonly chosen = computed(() => this.selection()?.rows().length ?? 0);
}
