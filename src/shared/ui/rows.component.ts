import { ChangeDetectionStrategy, Component, computed, input, ViewEncapsulation } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/**
 * The rows of a list. `head` names the columns by translation key, `widths` their share: `widths="3 2 2?"`. Columns with
 * a question mark go on a tablet held upright. What a phone shows of a row is told at `RowComponent`.
 */
@Component({
  selector: 'app-rows',
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  imports: [TranslatePipe],
  template: `@if (head().length) {
      <div class="head">
        @for (column of head(); track $index) {
          <span>{{ column | translate }}</span>
        }
      </div>
    }
    <div role="list"><ng-content /></div>`,
  styleUrl: './rows.component.scss',
  host: { '[style.--columns]': 'columns()', '[style.--few-columns]': 'fewColumns()', '[class]': 'spared()' },
})
export class RowsComponent {
  readonly head = input<string[]>([]);
  readonly widths = input('');

  private readonly shares = computed(() => {
    const widths = this.widths().split(' ').filter(Boolean);
    return widths.length ? widths : this.head().map(() => '1');
  });
  protected readonly columns = computed(() => tracks(this.shares()));
  protected readonly fewColumns = computed(() => tracks(this.shares().filter((share) => !isSpared(share))));
  protected readonly spared = computed(() =>
    this.shares()
      .map((share, index) => (isSpared(share) ? `without-${index + 1}` : ''))
      .join(' '),
  );
}

const isSpared = (share: string) => share.endsWith('?');

const tracks = (shares: string[]) => shares.map((share) => `minmax(0, ${parseFloat(share)}fr)`).join(' ') || null;
