import { inject, Injectable } from '@angular/core';
import { environment } from '../core/environment';
import { HttpNativeService } from '../core/http-native.service';
import { LoggerService } from '../core/logger.service';
import { blankSecrets } from '../core/secrets';
import { User } from '../database/entities/users/user';
import { AccessTokenStore } from './access-token';
import { parseAnswer } from './answer';

/** Asks the back end who the stored token belongs to. */
@Injectable({ providedIn: 'root' })
export class WhoAmIService {
  private readonly http = inject(HttpNativeService);
  private readonly logger = inject(LoggerService);
  private readonly token = inject(AccessTokenStore);

  /** Fails with the request's own failure, or when the answer is no user: a login page may come with status 200. */
  async remoteWhoAmIP(): Promise<User> {
    const url = `${environment.api.baseUrl}/${environment.api.prefix}/whoami`;
    const headers = { 'Content-Type': 'application/json', ...(await this.token.authorization()) };
    void this.logger.debug('whoAmI call.', { url, headers: blankSecrets(headers) });
    const answer = parseAnswer((await this.http.get(url, {}, headers)).data);
    const record = (answer['data'] ?? answer) as Partial<User>;
    if (!record.username) throw new Error('The who-am-I answer names no user.');
    return new User(record);
  }
}
