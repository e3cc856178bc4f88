import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { SegmentFigures } from '../../../../services/orders/order-figures.service';
import { MoneyPipe } from '../../../../shared/pipes/money.pipe';
import { ChartDirective } from '../../../../shared/ui/chart.directive';
import { segmentMap } from './segment-map';

/** What each segment of products has brought, as areas and as a table. */
@Component({
  selector: 'app-segment-figures',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ChartDirective, MoneyPipe, TranslatePipe],
  template: `<div class="map">
      <canvas role="img" [attr.aria-label]="'orderDashboard.valuePerSegment' | translate" [appChart]="map()"></canvas>
    </div>
    <table>
      <thead>
        <tr>
          <th>{{ 'orderDashboard.productSegment' | translate }}</th>
          <th>{{ 'orderDashboard.value' | translate }}</th>
          <th>%</th>
        </tr>
      </thead>
      <tbody>
        @for (segment of segments(); track segment.code) {
          <tr>
            <td><i [style.background]="segment.color"></i>{{ segment.code }}</td>
            <td>{{ segment.total | money: currency() : 0 }}</td>
            <td>{{ segment.share | money }}</td>
          </tr>
        }
      </tbody>
    </table>`,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(100%, 340px), 1fr));
      gap: 16px;
      align-items: start;
    }
    .map {
      position: relative;
      height: 280px;
      min-width: 0;
    }
    table {
      width: 100%;
      border-collapse: collapse;
      font-size: 0.9375rem;
      font-variant-numeric: tabular-nums;
    }
    th {
      padding: 0 0 6px;
      color: var(--muted);
      font-size: 0.75rem;
      font-weight: 600;
    }
    td {
      padding: 8px 0;
      border-top: 1px solid var(--line);
    }
    th,
    td {
      text-align: end;
    }
    :first-child:is(th, td) {
      text-align: start;
    }
    i {
      display: inline-block;
      width: 14px;
      height: 14px;
      margin-inline-end: 8px;
      border-radius: 4px;
      vertical-align: -2px;
    }
  `,
})
export class SegmentFiguresComponent {
  private readonly money = inject(MoneyPipe);

  readonly segments = input.required<SegmentFigures[]>();
  /** A translation key. */
  readonly currency = input('');

  protected readonly map = computed(() =>
    segmentMap(this.segments(), ({ total, share }) => `${this.money.transform(total, '', 0)} (${share}%)`),
  );
}
