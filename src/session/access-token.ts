import { inject, Injectable } from '@angular/core';
import { KeyValueStore } from '../platform/key-value-store';
import { PageReload } from './page-reload';

export interface AccessToken {
  /** As the authentication service gave it. */
  access_token: string;
  token_type: 'Bearer';
}

export const ACCESS_TOKEN_KEY = 'authentication.token';

@Injectable({ providedIn: 'root' })
export class AccessTokenStore {
  private readonly page = inject(PageReload);
  private readonly storage = inject(KeyValueStore);
  /** That of the user whose data this page shows. All tabs of a browser share what is stored. */
  private held = this.get().catch(() => null);

  get(): Promise<AccessToken | null> {
    return this.storage.get<AccessToken>(ACCESS_TOKEN_KEY);
  }

  set(token: AccessToken): Promise<void> {
    this.held = Promise.resolve(token);
    return this.storage.set(ACCESS_TOKEN_KEY, token);
  }

  remove(): Promise<void> {
    this.held = Promise.resolve(null);
    return this.storage.remove(ACCESS_TOKEN_KEY);
  }

  /** The header that every call to a back end carries, or none while nobody is logged in. */
  async authorization(): Promise<Record<string, string>> {
    const { held } = this;
    const token = await this.get();
    if (token?.access_token !== (await held)?.access_token) {
      // Another tab has changed the login: what this page holds must not be sent in the name of another user.
      this.page.reload();
      return new Promise(() => undefined);
    }
    return token ? { Authorization: `${token.token_type} ${token.access_token}` } : {};
  }
}
