import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  ViewEncapsulation,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

export interface Column {
  /** A translation key. Without any a list has no heading. */
  label: string;
  /** Share of the row's width. */
  width: number;
  /**
   * Keeps the value on one line: cut where it has no more room, or whole, as only a whole telephone number is of use. In
   * wide letters that one takes a second line.
   */
  line?: 'cut' | 'whole';
  /** Gone on a tablet held upright. */
  wideOnly?: true;
}

/** The rows of a list under the names of their columns, or each a card. What a phone shows is told at `RowComponent`. */
@Component({
  selector: 'app-rows',
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  imports: [TranslatePipe],
  template: `@if (hasHead()) {
      <div class="head">
        @for (column of columns(); track column) {
          <span [attr.wide]="column.wideOnly && ''">{{ column.label && (column.label | translate) }}</span>
        }
      </div>
    }
    <div role="list"><ng-content /></div>`,
  styleUrl: './rows.component.scss',
  host: {
    '[style.--columns]': 'tracks()',
    '[style.--few-columns]': 'fewTracks()',
    '[style.--buttons]': 'buttons()',
    '[class.cards]': 'cards()',
  },
})
export class RowsComponent {
  readonly columns = input<Column[]>([]);
  readonly cards = input(false, { transform: booleanAttribute });
  /** How many buttons stand at the end of a row. */
  readonly buttons = input(0);

  protected readonly hasHead = computed(() => this.columns().some(({ label }) => label));
  protected readonly tracks = computed(() => tracksOf(this.columns()));
  protected readonly fewTracks = computed(() => tracksOf(this.columns().filter(({ wideOnly }) => !wideOnly)));
}

const tracksOf = (columns: Column[]) =>
  columns.map(({ width, line }) => `minmax(${line === 'whole' ? '9rem' : 0}, ${width}fr)`).join(' ') || null;
