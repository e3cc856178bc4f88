import { inject, Injectable } from '@angular/core';
import { DatabaseService } from '../database/database.service';
import { User } from '../database/entities/users/user';
import { KeyValueStore } from '../platform/key-value-store';
import { AccessTokenStore } from './access-token';

const USER_KEY = 'authentication.user';
/** Holds the names of `nameHere` by the ids of the users. */
const NAMES_KEY = 'authentication.names';

/** The stored user, read afresh at every call: a synchronisation may have renewed it. */
@Injectable({ providedIn: 'root' })
export class AuthenticatedUserService {
  private readonly storage = inject(KeyValueStore);
  private readonly token = inject(AccessTokenStore);
  private readonly databaseService = inject(DatabaseService);

  async getAuthenticatedUserP(): Promise<User | null> {
    const record = await this.storage.get<object>(USER_KEY);
    return record && new User(record);
  }

  /** Where the office has changed his user name, the user goes on with his data here, and with what was not sent yet. */
  async setAuthenticatedUserP(user: User): Promise<void> {
    const username = await this.nameHere(user);
    if (username !== user.username) Object.assign(user, { username, renamed_to: user.username });
    await this.storage.set(USER_KEY, { ...user });
  }

  /**
   * The name under which the data of a user are stored: the one by which this device first knew him, unless it was another
   * user's before.
   */
  async nameHere({ id, username }: User): Promise<string> {
    if (!id) return username;
    const names = (await this.storage.get<Record<number, string>>(NAMES_KEY)) ?? {};
    if (names[id]) return names[id];
    names[id] = Object.values(names).includes(username) ? `${username}-${id}` : username;
    await this.storage.set(NAMES_KEY, names);
    return names[id];
  }

  /** The language that this user chose; without `user`, the one who is logged in. */
  async getUserSelectedLanguageP(user?: User): Promise<string | null> {
    const username = (user ?? (await this.getAuthenticatedUserP()))?.username;
    return username ? this.storage.get<string>(`${username}.settings.language`) : null;
  }

  async cleanUserStorage(): Promise<void> {
    await Promise.all([this.storage.remove(USER_KEY), this.token.remove()]);
  }

  /** Leaves the page as it is; whoever shows it reloads it. */
  async logout(): Promise<void> {
    await this.databaseService.closeDatabaseP();
    await this.cleanUserStorage();
  }
}
