/*
 * Loads the specification whose uuid it is given and works out which tabs to show for it. A new
 * uuid makes the effect load again; the loaded specification, the user's permissions and the
 * network state then feed the computed tabs. OpenSpecification and ReportChoice are provided on
 * this component, so the pages inside it share one instance of each while the user moves between
 * tabs.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject, input, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NetworkState } from '../../../platform/network-state';
import { CurrentUser } from '../../../session/current-user';
import { RecordTabsComponent } from '../../../shared/pages/record-tabs.component';
import { OpenSpecification } from '../open-specification';
import { ReportChoice } from '../reports/report-choice';
import { tabsOf } from './specification-tabs';

/** Holds the tabs of one specification, and what outlives a change of them. */
@Component({
  selector: 'page-specification-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [RecordTabsComponent],
  template: `<app-record-tabs [tabs]="tabs()" />`,
  providers: [OpenSpecification, ReportChoice],
})
export class SpecificationDetailPage {
  private readonly network = inject(NetworkState);
  private readonly open = inject(OpenSpecification);
  private readonly user = inject(CurrentUser);
  /**
   * The present state serves as the first value, so the tabs are right before the network reports
   * its first change.
   */
  private readonly isOnline = toSignal(this.network.changes$, { initialValue: this.network.online });

  /**
   * Has the name of the route parameter in `detail/:uuid`. It may be undefined, and is then passed
   * on to the editor as it is.
   */
  readonly uuid = input<string>();

  /**
   * Empty until the specification is loaded. Afterwards it is worked out anew when the
   * specification changes or the connection comes or goes, so going offline takes the reports tab
   * away without a reload.
   */
  protected readonly tabs = computed(() => {
    const specification = this.open.specification();
    return specification ? tabsOf(specification, (permission) => this.user.may(permission), this.isOnline()) : [];
  });

  constructor() {
    effect(() => {
      const uuid = this.uuid();
      // Only the uuid may start a load. Without `untracked`, signals that `load` reads before its
      // first await would become dependencies of the effect, and a change of them would load
      // again.
      untracked(() => void this.open.editor.load(uuid));
    });
  }
}
