/*
 * Draws one stacked horizontal bar for each user of a team: the executed part first, the part that
 * is left behind it. The figures and the user ids come from the parent, the names and targets from
 * a read on the device. `bars` joins them for the mode in use, and the chart, its height and its
 * spoken text are derived from `bars`. Choosing another mode sets one signal, and title, bars and
 * colours follow without a new read.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import type { ChartConfiguration } from 'chart.js';
import { chevronDownOutline } from 'ionicons/icons';
import { AccountService } from '../../../../services/accounts/account.service';
import { UserService } from '../../../../services/users/user.service';
import type { VisitDashboardFigures } from '../../../../services/visits/visit-plan.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { CardComponent } from '../../../../shared/ui/card.component';
import { ChartDirective } from '../../../../shared/ui/chart.directive';
import { ChoiceService } from '../../../../shared/ui/choice.service';
import { teamBars, type BarMode, type Member } from './month-figures';

/**
 * The titles are translation keys and serve twice: as the title of the card and as the text of the
 * choice. As a `Record` over `BarMode`, it does not compile while a mode has no entry here.
 */
const MODES: Record<BarMode, { title: string; color: string }> = {
  engagement: { title: 'visitPlanDashboard.adherenceEngagementStrategy', color: '#0078b9' },
  visitPlan: { title: 'visitPlanDashboard.adherenceVisitPlan', color: '#017a43' },
};

/** Who of a team has come how far: what is done, and beside it what is left. */
@Component({
  selector: 'app-team-bars',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, ChartDirective, IonButton, IonIcon, TranslatePipe],
  template: `<app-card [title]="title()">
    <ion-button
      slot="actions"
      size="small"
      fill="clear"
      [attr.aria-label]="'visitPlanDashboard.barChart' | translate"
      (click)="chooseMode()"
    >
      <ion-icon slot="icon-only" [icon]="arrow" aria-hidden="true" />
    </ion-button>
    <div class="chart" [style.height.px]="40 + 36 * bars().length">
      <canvas role="img" [attr.aria-label]="spoken()" [appChart]="chart()"></canvas>
    </div>
  </app-card>`,
  styles: `
    .chart {
      position: relative;
    }
  `,
})
export class TeamBarsComponent {
  private readonly accounts = inject(AccountService);
  private readonly choices = inject(ChoiceService);
  private readonly users = inject(UserService);

  readonly figures = input.required<VisitDashboardFigures[]>();
  readonly userIds = input.required<number[]>();

  protected readonly arrow = chevronDownOutline;
  private readonly mode = signal<BarMode>('engagement');
  /**
   * Names the two tables that `readMembers` draws on. Its value is undefined until the first read
   * is done, so `bars` works with an empty list until then.
   */
  private readonly members = liveRead({ read: () => this.readMembers(this.userIds()), tables: ['users', 'accounts'] });

  protected readonly title = computed(() => MODES[this.mode()].title);
  protected readonly bars = computed(() => teamBars(this.figures(), this.members.value() ?? [], this.mode()));
  /**
   * A canvas has no text of its own for a screen reader, so the bars are told in its label. With 3
   * executed and 2 left, a member is spoken as "Name: 3 / 5".
   */
  protected readonly spoken = computed(() =>
    this.bars()
      .map(({ name, executed, left }) => `${name}: ${executed} / ${executed + left}`)
      .join(', '),
  );
  /**
   * Reads `bars` and the mode, so either of them gives a whole new configuration. The order of the
   * two datasets is the order in the stack: what is executed starts at the axis.
   */
  protected readonly chart = computed<ChartConfiguration>(() => {
    const bars = this.bars();
    // A part of length 0 gets no label, or its 0 would be drawn over the edge of its neighbour.
    // With 4 executed and 0 left, the bar shows just the 4.
    const part = (data: number[], backgroundColor: string, color: string) => ({
      data,
      backgroundColor,
      maxBarThickness: 26,
      datalabels: { color, display: ({ dataIndex }: { dataIndex: number }) => data[dataIndex] > 0 },
    });
    // Both axes must be stacked for the two parts to form one bar as long as their sum. The canvas
    // takes its height from the div around it, 40 + 36 pixels a bar, so 5 members get 220; that
    // needs `maintainAspectRatio` to be off.
    return {
      type: 'bar',
      data: {
        labels: bars.map(({ name }) => name),
        datasets: [
          part(
            bars.map(({ executed }) => executed),
            MODES[this.mode()].color,
            'white',
          ),
          part(
            bars.map(({ left }) => left),
            'lightgrey',
            '#1d2a35',
          ),
        ],
      },
      options: {
        // So the names stay readable, however many there are.
        indexAxis: 'y',
        responsive: true,
        maintainAspectRatio: false,
        scales: { x: { stacked: true, ticks: { precision: 0 } }, y: { stacked: true, ticks: { autoSkip: false } } },
        plugins: { datalabels: {} },
      },
    } as ChartConfiguration;
  });

  protected async chooseMode(): Promise<void> {
    const choices = Object.entries(MODES).map(([value, { title }]) => ({ value, text: title }));
    const options = { title: 'visitPlanDashboard.barChart', selection: [this.mode()] };
    const chosen = await this.choices.choose(choices, options);
    // Without an answer the mode stays as it was. The cast holds because the values offered are
    // the keys of `MODES`.
    if (chosen) this.mode.set(chosen[0] as BarMode);
  }

  /** In the order of the ids, deleted users too: their work counts. */
  private async readMembers(ids: number[]): Promise<Member[]> {
    const [users, targets] = await Promise.all([
      this.users.findLocalWhereP({ condition: 'AND', rules: [{ property: 'id', operator: 'in', value: ids }] }),
      this.accounts.engagementTargets(ids),
    ]);
    // Goes over the ids and not over the users found, so an id without a user keeps its bar, with
    // an empty name. A user without a target gets 0.
    return ids.map((id) => ({
      id,
      name: users.find((user) => user.id === id)?.fullname ?? '',
      engagementTarget: targets.get(id) ?? 0,
    }));
  }
}
