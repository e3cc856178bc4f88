/*
 * Draws accounts as pins on a map inside a sandboxed iframe and answers taps on them. After the
 * first render the map shows the whole country, then the pins of the stores, and the user's own
 * pin once his position is known. A tap comes back as an index into `pinned`, so that list and the
 * pins handed to the map must keep the same order. While the map is reported as not shown, a
 * message covers it, and drawing is tried again by a timer, on network changes or by the user.
 */
import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslateService } from '@ngx-translate/core';
import { environment } from '../../core/environment';
import { GeolocationService } from '../../core/geolocation.service';
import { UtilityService } from '../../core/utility.service';
import { Launcher } from '../../platform/launcher';
import { MapFrame, type MapPin } from '../../platform/map-frame';
import { NetworkState } from '../../platform/network-state';
import { AccountService } from '../../services/accounts/account.service';
import { MAIN_ADDRESS, type Store } from '../../services/accounts/stores';
import { closeOwnModal } from '../pickers/own-modal';
import { ConfirmService } from '../ui/confirm.service';
import { ListStateComponent } from '../ui/list-state.component';
import { ModalFrameComponent } from '../ui/modal-frame.component';
import { mapPoint } from './map-point';

/** Before anything is known: the whole country. */
const COUNTRY = { lat: 33, lng: 100, zoom: 4 };
/**
 * Zoom levels: the first for the view around the first store or the user, the second for a pin
 * that was tapped.
 */
const [AROUND, CLOSE] = [10, 12];
/**
 * In milliseconds, so every 30 seconds. A tick does nothing while the map is shown.
 */
const RETRY_AFTER = 30_000;

/** Accounts on the map, and the user among them. From a pin the way there can be started. */
@Component({
  selector: 'app-map-view',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListStateComponent, ModalFrameComponent],
  template: `<app-modal title="visitExecution.checkIn.mapView" (closed)="close()">
    <iframe #frame sandbox="allow-scripts" src="assets/map/frame.html" title="Map"></iframe>
    @if (isMissing()) {
      <div class="state"><app-list-state state="failed" text="map.notLoaded" (retry)="retry()" /></div>
    }
  </app-modal>`,
  styles: `
    iframe,
    .state {
      position: absolute;
      inset: 0;
      width: 100%;
      height: 100%;
      border: 0;
    }
    .state {
      display: grid;
      align-content: center;
      background: var(--ion-background-color);
    }
  `,
})
export class MapViewModal {
  private readonly accounts = inject(AccountService);
  private readonly confirm = inject(ConfirmService);
  private readonly geolocation = inject(GeolocationService);
  private readonly launcher = inject(Launcher);
  private readonly texts = inject(TranslateService);
  private readonly utility = inject(UtilityService);

  readonly accountIds = input.required<number[]>();
  readonly close = closeOwnModal<never>();

  private readonly frame = viewChild.required<ElementRef<HTMLIFrameElement>>('frame');
  protected readonly isMissing = signal(false);
  /**
   * Undefined until the first render, which is why the methods reach it with `?.`: a network
   * change may come earlier.
   */
  private map?: MapFrame;
  /** What the pins stand for, in their order; the user's own has no account. */
  private pinned: { account?: Store; pin: MapPin }[] = [];

  constructor() {
    // Fetched here because the callback below runs later, outside the injection context, where
    // `inject` throws.
    const destroyed = inject(DestroyRef);
    const { url, key } = environment.map;
    // The iframe has to exist before its element can be handed over; reading the required view
    // child any earlier throws.
    afterNextRender(() => {
      this.map = new MapFrame(this.frame().nativeElement, `${url}&ak=${key}`, {
        drawn: (isShown) => this.isMissing.set(!isShown),
        tapped: (place) => void this.open(place),
      });
      this.map.draw({ view: COUNTRY });
      // Not awaited: the timer and its cleanup are set up at once, however long the database or
      // the position takes.
      void this.load().catch((error: unknown) => this.utility.handleError(error, 'map'));
      const retry = setInterval(() => this.retry(), RETRY_AFTER);
      destroyed.onDestroy(() => {
        clearInterval(retry);
        this.map?.end();
      });
    });
    inject(NetworkState)
      .changes$.pipe(takeUntilDestroyed())
      .subscribe(() => this.retry());
  }

  /**
   * Hands over neither pins nor a view, so it only asks for another attempt. While the map is
   * shown it returns without drawing.
   */
  protected retry(): void {
    if (this.isMissing()) this.map?.draw({});
  }

  private async load(): Promise<void> {
    const rules = [{ property: 'id', operator: 'in', value: this.accountIds() }];
    const accounts: Store[] = await this.accounts.findLocalWhereP({ condition: 'AND', rules }, [MAIN_ADDRESS]);
    // Accounts without a usable position drop out here, before indices matter. Of three accounts
    // whose second has no coordinates, two entries remain, and index 1 means the third account.
    this.pinned = accounts.flatMap((account) => {
      const point = mapPoint(account, this.geolocation);
      return point ? [{ account, pin: { ...point, title: account.name, kind: 'place' as const } }] : [];
    });
    const pins = this.pinned.map(({ pin }) => pin);
    // Centres on the first store. Without pins `pins.length` is 0, the spread adds nothing, and no
    // view is passed along.
    this.map?.draw({ pins, ...(pins.length && { view: { ...pins[0], zoom: AROUND } }) });

    // Asked for only after the stores are drawn, since finding the position may take a while.
    // Without a result the stores stay as they are.
    const { cn_coords: here } = await this.geolocation.getCurrentPosition({ isCn: true });
    if (!here) return;
    const user = { lat: here.cn_lat, lng: here.cn_lon };
    // Below the others: the user may stand in a store.
    const own: MapPin = { ...user, title: this.texts.instant('map.here'), kind: 'user' };
    // Has to change together with the pins drawn below: the user's pin takes index 0 and the store
    // that was at 0 moves to 1. Prepending to only one of the two lists would make a tap open the
    // wrong store.
    this.pinned = [{ pin: own }, ...this.pinned];
    this.map?.draw({ pins: [own, ...pins], view: { ...user, zoom: AROUND } });
  }

  private async open(place: number): Promise<void> {
    const { account, pin } = this.pinned[place];
    // The user's own pin was tapped, and there is no way to offer to it.
    if (!account) return;
    this.map?.draw({ view: { ...pin, zoom: CLOSE } });
    const wantsToGo = await this.confirm.ask({
      title: account.name,
      message: account.address_address ?? '',
      buttons: { no: this.texts.instant('buttons.close'), yes: this.texts.instant('buttons.navigate') },
    });
    if (!wantsToGo) return;
    const [lat, lng] = [Number(account.address_latitude), Number(account.address_longitude)];
    // Caught here because the tap handler discards the promise of this method, so nobody else
    // would see a failed launch.
    await this.launcher.navigateTo(lat, lng).catch((error: unknown) => this.utility.handleError(error, 'map'));
  }
}
