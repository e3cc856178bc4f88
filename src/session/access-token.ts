import { inject, Injectable } from '@angular/core';
import { KeyValueStore } from '../platform/key-value-store';

export interface AccessToken {
  /** As the authentication service gave it. */
  access_token: string;
  token_type: 'Bearer';
}

export const ACCESS_TOKEN_KEY = 'authentication.token';

@Injectable({ providedIn: 'root' })
export class AccessTokenStore {
  private readonly storage = inject(KeyValueStore);

  get(): Promise<AccessToken | null> {
    return this.storage.get<AccessToken>(ACCESS_TOKEN_KEY);
  }

  set(token: AccessToken): Promise<void> {
    return this.storage.set(ACCESS_TOKEN_KEY, token);
  }

  remove(): Promise<void> {
    return this.storage.remove(ACCESS_TOKEN_KEY);
  }

  /** The header that every call to a back end carries, or none while nobody is logged in. */
  async authorization(): Promise<Record<string, string>> {
    const token = await this.get();
    return token ? { Authorization: `${token.token_type} ${token.access_token}` } : {};
  }
}
