import { DefaultUrlSerializer, type Event } from '@angular/router';
import { Subject } from 'rxjs';

/** In the place of `Router`, which every injector of a test has: it stays where it is, and notes where it was sent. */
export class FakeRouter {
  url = '/';
  readonly events = new Subject<Event>();
  readonly sentTo: (readonly unknown[])[] = [];

  async navigate(commands: readonly unknown[]): Promise<boolean> {
    this.sentTo.push(commands);
    return true;
  }

  currentNavigation(): null {
    return null;
  }

  parseUrl(address: string) {
    return new DefaultUrlSerializer().parse(address);
  }
}
