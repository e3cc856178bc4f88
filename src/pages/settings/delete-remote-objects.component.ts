/*
 * Offers a settings row that starts the check for deleted objects and shows how far it is. A tap
 * stores a key for the user and starts the service; its progress comes back through data$. While
 * an index above -1 is reported, the row is disabled and shows the count.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { UtilityService } from '../../core/utility.service';
import { DeleteObjectsService } from '../../jobs/delete-objects.service';
import { KeyValueStore } from '../../platform/key-value-store';
import { CurrentUser } from '../../session/current-user';
import { singleAction } from '../../shared/ui/single-action';
import { SettingRowComponent } from './setting-row.component';

@Component({
  selector: 'app-delete-remote-objects',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [SettingRowComponent, TranslatePipe],
  template: `@let running = check().currentDeleteIndex > -1;
    <app-setting-row
      title="settings.labels.deleteLocal"
      [detail]="running ? ('deleteObjects.deleteStatus' | translate: progress()) : ''"
      [disabled]="running || deletion.running()"
      (tapped)="deletion.start()"
    />`,
})
export class DeleteRemoteObjectsComponent {
  private readonly currentUser = inject(CurrentUser);
  private readonly deleteObjects = inject(DeleteObjectsService);
  private readonly store = inject(KeyValueStore);
  private readonly utility = inject(UtilityService);
  /**
   * requireSync makes toSignal() throw unless data$ emits at once on subscription; in return
   * check() is never undefined.
   */
  protected readonly check = toSignal(this.deleteObjects.data$, { requireSync: true });
  /**
   * Its running() keeps the row disabled while the start is under way, before the service reports
   * an index.
   */
  protected readonly deletion = singleAction(() => this.initDeleteJob(), 'settings');

  /**
   * The index counts from 0, so index 0 of 5 services is shown as 1 of 5.
   */
  protected progress(): object {
    const { currentDeleteIndex, servicesCount } = this.check();
    return { current: currentDeleteIndex + 1, total: servicesCount };
  }

  /** The check itself runs as jobs: they find the key, which also outlives a restart. */
  private async initDeleteJob(): Promise<void> {
    this.utility.presentI18nToast({ key: 'settings.message.dialog.deleteObjects.startJobs', color: 'success' });
    const user = this.currentUser.user();
    // The key is named after the user, so without one nothing is stored or started.
    if (!user) return;
    // Awaited, so that the key is there before the jobs that look for it start.
    await this.store.set(`${user.username}.todelete.tmp`, '0');
    this.deleteObjects.start();
  }
}
