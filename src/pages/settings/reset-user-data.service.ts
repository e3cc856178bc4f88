import { inject, Injectable } from '@angular/core';
import { LoggerService } from '../../core/logger.service';
import { UtilityService } from '../../core/utility.service';
import { DatabaseService } from '../../database/database.service';
import { Files } from '../../platform/files';
import { AuthService } from '../../session/auth.service';
import { PageReload } from '../../session/page-reload';
import { JobQueueService } from '../../sync/queue/job-queue.service';

const section = 'erase-user-data';

/** Removes what this device keeps of the logged user, and logs out. */
@Injectable({ providedIn: 'root' })
export class ResetUserDataService {
  private readonly auth = inject(AuthService);
  private readonly database = inject(DatabaseService);
  private readonly files = inject(Files);
  private readonly jobQueue = inject(JobQueueService);
  private readonly logger = inject(LoggerService);
  private readonly page = inject(PageReload);
  private readonly utility = inject(UtilityService);

  async reset(): Promise<void> {
    const loading = await this.utility.presentI18nLoadingP('settings.message.dialog.clearUserData.loadingMessage');
    try {
      void this.logger.debug('User has requested an app data clean up', { section });
      // A job that runs on would find its database gone.
      this.jobQueue.pause();
      const photos = await this.photoFiles().catch(() => []);
      await this.database.closeDatabaseP();
      if (await this.deleteDatabase()) {
        await this.deleteFiles(photos);
        void this.logger.debug('Cleaning local storage', { section });
        await this.auth.resetUserLocalStorage();
        void this.logger.debug('Logging out the user', { section });
      } else {
        await this.carryOn();
      }
    } finally {
      loading.dismiss();
    }
  }

  /**
   * Only the database knows which files are this user's: those of others lie beside them. So they stay where it cannot be
   * read.
   */
  private async photoFiles(): Promise<string[]> {
    const sql = "SELECT file_path FROM attachments WHERE ifnull(file_path, '') <> ''";
    return (await this.database.rows({ sql })).flat() as string[];
  }

  private async deleteFiles(names: string[]): Promise<void> {
    // A submission of the database ends with the page, and would leave its archive here.
    const removals = [this.files.removePassing(), ...names.map((name) => this.files.remove(name))];
    const left = (await Promise.allSettled(removals)).filter(({ status }) => status === 'rejected').length;
    if (left) void this.logger.error('Some files cannot be deleted.', { section, amount: left });
  }

  private async deleteDatabase(): Promise<boolean> {
    try {
      return await this.database.deleteDbFile({ section, username: this.auth.loggedUser()?.username });
    } catch (error) {
      void this.logger.error('The database file cannot be deleted.', { section, error });
      return false;
    }
  }

  /** Everything is still there, so the user goes on working with it. */
  private async carryOn(): Promise<void> {
    try {
      await this.database.openDatabase(this.auth.loggedUser()!.username);
    } catch (error) {
      void this.logger.error('The database cannot be opened again.', { section, error });
      // The start of the app tells what is wrong with the database and offers the ways out.
      this.page.reload();
      return;
    }
    this.jobQueue.resume();
    this.utility.presentI18nToast({ key: 'settings.message.error.dataNotWiped', color: 'danger' });
  }
}
