import { Injectable } from '@angular/core';
import { Subject, type Subscription } from 'rxjs';

/** News between parts that do not know each other. An event that nobody listens to is lost. */
@Injectable({ providedIn: 'root' })
export class EventsService {
  private readonly channels = new Map<string, Subject<unknown>>();

  // The publisher decides the type of the data; a handler names what it expects.
  subscribe<Data = unknown>(name: string, handler: (data: Data) => void): Subscription {
    let channel = this.channels.get(name);
    if (!channel) this.channels.set(name, (channel = new Subject()));
    return channel.subscribe((data) => handler(data as Data));
  }

  publish(name: string, data?: unknown): void {
    this.channels.get(name)?.next(data);
  }

  destroy(name: string): void {
    this.channels.get(name)?.complete();
    this.channels.delete(name);
  }
}
