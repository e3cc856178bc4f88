import { inject, Injectable } from '@angular/core';
import { environment } from '../core/environment';
import { HttpNativeService } from '../core/http-native.service';
import { LoggerService } from '../core/logger.service';
import { blankSecrets } from '../core/secrets';
import { User } from '../database/entities/users/user';
import { HttpFailure } from '../platform/native-http';
import { AccessTokenStore } from './access-token';
import { parseAnswer } from './answer';

/** Asks the back end who the stored token belongs to. */
@Injectable({ providedIn: 'root' })
export class WhoAmIService {
  private readonly http = inject(HttpNativeService);
  private readonly logger = inject(LoggerService);
  private readonly token = inject(AccessTokenStore);

  /** Fails with the request's own failure. The login page of a public network, which names no user, is a lost connection. */
  async remoteWhoAmIP(): Promise<User> {
    const url = `${environment.api.baseUrl}/${environment.api.prefix}/whoami`;
    const headers = { 'Content-Type': 'application/json', ...(await this.token.authorization()) };
    void this.logger.debug('whoAmI call.', { url, headers: blankSecrets(headers) });
    const user = userIn((await this.http.get(url, {}, headers)).data);
    if (!user?.username) throw new HttpFailure(-1, 'The who-am-I answer names no user.', url);
    return new User(user);
  }
}

function userIn(body: string): Partial<User> | undefined {
  try {
    const answer = parseAnswer(body);
    return (answer['data'] ?? answer) as Partial<User>;
  } catch {
    return undefined;
  }
}
