import { inject, Injectable } from '@angular/core';
import { DateTimeHelper } from '../core/date-time-helper';
import { EventsService } from '../core/events.service';
import { LoggerService } from '../core/logger.service';
import { DatabaseService } from '../database/database.service';
import { Archives } from '../platform/archives';
import { Files } from '../platform/files';
import { KeyValueStore } from '../platform/key-value-store';
import { NativeHttp, type HttpAnswer } from '../platform/native-http';
import { AccessTokenStore } from '../session/access-token';
import { parseAnswer } from '../session/answer';
import { AuthenticatedUserService } from '../session/authenticated-user.service';
import { RemoteApi, unreadable } from '../sync/remote-api.service';
import { countUpload } from './database-uploads';

export interface DatabaseSubmission {
  /** The edition that runs. */
  application: string;
  title: string;
  description: string;
}

/** Sends the user's database to the support, as an archive. */
@Injectable({ providedIn: 'root' })
export class ApplicationCrashReportsService {
  private readonly api = inject(RemoteApi);
  private readonly archives = inject(Archives);
  private readonly database = inject(DatabaseService);
  private readonly events = inject(EventsService);
  private readonly files = inject(Files);
  private readonly http = inject(NativeHttp);
  private readonly logger = inject(LoggerService);
  private readonly storage = inject(KeyValueStore);
  private readonly token = inject(AccessTokenStore);
  private readonly users = inject(AuthenticatedUserService);

  async performDbUpload(submission: DatabaseSubmission): Promise<void> {
    await this.dbUpload(submission);
    const key = `${(await this.users.getAuthenticatedUserP())?.username}.db.upload`;
    const uploads = countUpload(DateTimeHelper.localSqlDateString(), await this.storage.get<string>(key));
    await this.storage.set(key, uploads);
    this.events.publish('db:upload');
  }

  async dbUpload({ application, title, description }: DatabaseSubmission): Promise<void> {
    const name = this.database.getDatabaseName();
    const archive = `${name}.zip`;
    try {
      await this.files.write(archive, await this.archives.zip(name, await this.database.exportDatabase()));
      const answer = await this.http.upload({
        url: this.api.url('application-crash-reports'),
        path: archive,
        name: archive,
        type: 'application/zip',
        fields: { application, attachment_title: title || name, attachment_description: description },
        headers: await this.token.authorization(),
      });
      checkAnswer(answer);
      const details = { section: 'db-upload', model_name: 'crash-report', model_uuid: '' };
      void this.logger.info('Local attachment successfully uploaded', details);
    } finally {
      // The next archive replaces one that could not be removed. Its upload must not be told as failed and repeated.
      await this.files.remove(archive).catch(() => undefined);
    }
  }
}

/** Status 200 is not enough: the login page of a public network comes with it, too. */
function checkAnswer({ data, url }: HttpAnswer): void {
  if (!data) return;
  try {
    if (!parseAnswer(data)['error']) return;
  } catch {
    // No JSON: that is reported below, like an answer with an error.
  }
  throw unreadable(url);
}
