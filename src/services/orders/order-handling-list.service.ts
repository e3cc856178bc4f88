import { inject, Injectable } from '@angular/core';
import { KeyValueStore } from '../../platform/key-value-store';
import { AuthenticatedUserService } from '../../session/authenticated-user.service';

/** The uuids of the orders that the user wants sent to order handling, kept until each of them is. */
@Injectable({ providedIn: 'root' })
export class OrderHandlingList {
  private readonly storage = inject(KeyValueStore);
  private readonly users = inject(AuthenticatedUserService);
  /** One change after the other, or one of two would be lost. */
  private last: Promise<unknown> = Promise.resolve();

  async read(): Promise<string[]> {
    return JSON.parse((await this.storage.get<string>(await this.key())) || '[]') as string[];
  }

  add(uuid: string): Promise<void> {
    return this.change((list) => [...list.filter((other) => other !== uuid), uuid]);
  }

  remove(uuid: string): Promise<void> {
    return this.change((list) => list.filter((other) => other !== uuid));
  }

  private change(edit: (list: string[]) => string[]): Promise<void> {
    const change = async () => this.storage.set(await this.key(), JSON.stringify(edit(await this.read())));
    const done = this.last.then(change, change);
    this.last = done;
    return done;
  }

  private async key(): Promise<string> {
    return `${(await this.users.getAuthenticatedUserP())?.username}.direct-order-handling-list`;
  }
}
