import { ChangeDetectionStrategy, Component, computed, input, ViewEncapsulation } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/**
 * The rows of a list. `head` names the columns by translation key, `widths` their share: `widths="3 2 2"`.
 * What a phone shows of a row is told at `RowComponent`.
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
  host: { '[style.--columns]': 'columns()' },
})
export class RowsComponent {
  readonly head = input<string[]>([]);
  readonly widths = input('');

  protected readonly columns = computed(() => {
    const widths = this.widths().split(' ').filter(Boolean);
    const shares = widths.length ? widths : this.head().map(() => '1');
    return shares.map((share) => `minmax(0, ${share}fr)`).join(' ') || null;
  });
}
