import { computed, effect, inject, signal } from '@angular/core';
import { GeolocationService, type PositionResult } from '../../core/geolocation.service';
import { LoggerService } from '../../core/logger.service';
import { UtilityService } from '../../core/utility.service';
import type { Account } from '../../database/entities/accounts/account';
import { SavedRecordsService } from '../../jobs/saved-records.service';
import { AddressService } from '../../services/accounts/address.service';
import { pageVisibility } from '../lists/page-visibility';
import { LANGUAGE_TAG } from '../pipes/language-tag';
import { distanceText } from '../pipes/number-text';
import { ConfirmService } from '../ui/confirm.service';
import { placeOf } from './map-point';

const TEXTS = 'visitExecution.checkIn.messages.dialog.updateLocation';
const SECTION = 'update-location';
/** What the log says where a store could not be moved, by the text that its user reads. */
const FAILURES = { noAddress: 'No address found to update location', failedLocation: 'Could not get user location' };

/** A store with its main address joined as `address`. */
export type LocatedStore = Account & { address_uuid?: string | null };

export interface StorePositionOptions {
  store: () => LocatedStore | null | undefined;
  /** Whether the user is followed while the screen is shown. */
  follows?: () => boolean;
}

/** How far the user is from a store, and the store's move to where he stands. `app-store-position` shows it. */
export class StorePosition {
  private readonly addresses = inject(AddressService);
  private readonly confirm = inject(ConfirmService);
  private readonly geolocation = inject(GeolocationService);
  private readonly language = inject(LANGUAGE_TAG);
  private readonly logger = inject(LoggerService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly utility = inject(UtilityService);
  private readonly found = signal<PositionResult | undefined>(undefined);
  private readonly visible = signal(true);
  private readonly moving = signal(false);

  readonly store = computed(() => this.options.store() ?? undefined);
  readonly isMoving = this.moving.asReadonly();
  private readonly isFollowed = computed(() => this.visible() && !!this.store() && (this.options.follows?.() ?? true));
  /** The position was looked for and not found. As long as the search goes on, that is all there is to say. */
  readonly isLost = computed(() => !this.found()?.coords && (!!this.found() || this.isFollowed()));
  /** In whole metres; null as long as one of the two positions is not known. */
  readonly distance = computed(() => {
    const [here, store] = [this.found(), this.store()];
    return here && store ? this.geolocation.distanceTo(here, placeOf(store)) : null;
  });
  /** As the user reads it; empty while it is not known. */
  readonly distanceInWords = computed(() => {
    const metres = this.distance();
    return metres === null ? '' : distanceText(metres, this.language());
  });

  constructor(private readonly options: StorePositionOptions) {
    pageVisibility(
      () => this.visible.set(true),
      () => this.visible.set(false),
    );
    effect((onCleanup) => {
      if (!this.isFollowed()) return;
      const watch = this.geolocation.watchPosition({ isCn: true }).subscribe((here) => this.found.set(here));
      onCleanup(() => watch.unsubscribe());
    });
  }

  /** Looks again, as a check-in wants it. A failure leaves the distance as it was last known. */
  async read(until?: AbortSignal): Promise<PositionResult> {
    const here = await this.geolocation.getCurrentPosition({ isCn: true, until });
    if (until?.aborted) return here;
    if (here.coords || !this.found()?.coords) this.found.set(here);
    return here;
  }

  /** After a question, the store lies where the user stands. */
  async moveStoreHere(): Promise<void> {
    if (this.moving()) return;
    this.moving.set(true);
    try {
      if (await this.confirm.askFor(TEXTS)) await this.move();
    } catch (error) {
      void this.utility.handleError(error, SECTION);
    } finally {
      this.moving.set(false);
    }
  }

  private async move(): Promise<void> {
    const uuid = this.store()?.address_uuid;
    if (!uuid) return this.fail('noAddress');
    // Not where he was last seen: that may be another store.
    const { cn_coords: here } = await this.read();
    if (!here) return this.fail('failedLocation');
    const position = { cn_lat: String(here.cn_lat), cn_lon: String(here.cn_lon) };
    if (!(await this.addresses.updateLocal(uuid, position))) return this.fail('noAddress');
    this.addresses.notifyUpdatedData([{ uuid }]);
    await this.savedRecords.send({ table: this.addresses.getTableName(), uuid }, 'with the synchronisation');
    this.tell('success', 'success');
  }

  private fail(message: keyof typeof FAILURES): void {
    const { uuid: store_uuid, address_uuid } = this.store() ?? {};
    void this.logger.error(FAILURES[message], { section: SECTION, store_uuid, address_uuid });
    this.tell(message, 'danger');
  }

  private tell(message: string, color: string): void {
    this.utility.presentI18nToast({ key: `${TEXTS}.${message}`, color });
  }
}

/** Call it where a field of the screen is declared. */
export const storePosition = (options: StorePositionOptions) => new StorePosition(options);
