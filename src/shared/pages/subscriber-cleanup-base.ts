import { Directive, inject, type OnDestroy } from '@angular/core';
import type { Subscription } from 'rxjs';
import { EventsService } from '../../core/events.service';

/** Ends the subscriptions that a screen has put into `subscribers` when the screen goes. */
@Directive()
export abstract class SubscriberCleanupBase implements OnDestroy {
  protected readonly events = inject(EventsService);
  protected readonly subscribers: Subscription[] = [];

  ngOnDestroy(): void {
    this.cleanSubscribers();
  }

  cleanSubscribers(): void {
    for (const subscription of this.subscribers.splice(0)) subscription.unsubscribe();
  }
}
