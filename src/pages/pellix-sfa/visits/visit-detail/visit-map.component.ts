import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
  viewChild,
  ViewEncapsulation,
} from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import type { LatLngTuple, Map as TileMap, PopupOptions } from 'leaflet';
import { environment } from '../../../../core/environment';
import { GeolocationService } from '../../../../core/geolocation.service';
import { UtilityService } from '../../../../core/utility.service';
import { NetworkState } from '../../../../platform/network-state';

/** Where neither the account nor the user is known to be. */
const SOMEWHERE: LatLngTuple = [20.7501197, 73.7215751];
const ZOOM = 15;
/** Metres around the account in which a check-in is expected. */
const CHECK_IN_RADIUS = 100;

/** Beside the buttons of the map, and no higher than what the smallest one has above its middle. */
const POPUP: PopupOptions = {
  autoClose: false,
  closeOnClick: false,
  maxHeight: 84,
  autoPanPaddingTopLeft: [64, 8],
  autoPanPaddingBottomRight: [8, 8],
};
/** What the buttons and the popup's own edges take of the map's width. */
const ROOM_BESIDE = 124;

export interface PlaceOnMap {
  latitude: string | null | undefined;
  longitude: string | null | undefined;
  label: string;
}

/** Where the account is, and the user as soon as the device finds him. `small` keeps it in the background. */
@Component({
  selector: 'app-visit-map',
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  imports: [TranslatePipe],
  template: `<div #map role="region" [attr.aria-label]="'visitExecution.checkIn.mapView' | translate"></div>`,
  styleUrls: ['../../../../../node_modules/leaflet/dist/leaflet.css', './visit-map.component.scss'],
  host: { '[class.small]': 'small()' },
})
export class VisitMapComponent {
  private readonly geolocation = inject(GeolocationService);
  private readonly network = inject(NetworkState);
  private readonly texts = inject(TranslateService);
  private readonly utility = inject(UtilityService);
  private readonly element = viewChild.required<ElementRef<HTMLElement>>('map');
  private readonly destroyed = inject(DestroyRef);

  readonly account = input.required<PlaceOnMap>();
  readonly small = input(false);

  constructor() {
    afterNextRender(() => {
      this.draw().catch((error: unknown) =>
        this.utility.handleError(error, 'visit-map', 'common.error.geolocationSFA'),
      );
    });
  }

  private async draw(): Promise<void> {
    const { default: leaflet } = await import('leaflet');
    if (this.destroyed.destroyed) return;
    const { latitude, longitude, label } = this.account();
    const account: LatLngTuple | undefined = latitude && longitude ? [Number(latitude), Number(longitude)] : undefined;
    if (!account) {
      this.utility.presentI18nToast({ key: 'visitDetail.message.warning.noLocationInfoPresent', color: 'warning' });
    }

    leaflet.Icon.Default.imagePath = 'assets/map/';
    const map = leaflet.map(this.element().nativeElement, { zoomControl: false }).setView(account ?? SOMEWHERE, ZOOM);
    const [zoomInTitle, zoomOutTitle, close] = ['map.zoomIn', 'map.zoomOut', 'buttons.close'].map(
      (key) => this.texts.instant(key) as string,
    );
    leaflet.control.zoom({ zoomInTitle, zoomOutTitle }).addTo(map);
    map.on('popupopen', ({ popup }) =>
      popup.getElement()?.querySelector('.leaflet-popup-close-button')?.setAttribute('aria-label', close),
    );
    map.attributionControl.setPrefix(false);
    this.follow(map);
    const tiles = leaflet.tileLayer(environment.streetMap.tiles, { maxZoom: 19, attribution: '© OpenStreetMap' });
    const load = () => this.network.online && tiles.addTo(map);
    load();
    const changes = this.network.changes$.subscribe(load);
    this.destroyed.onDestroy(() => changes.unsubscribe());

    const mark = (place: LatLngTuple, text: string) => {
      // As an element: a popup would run what a text holds.
      const name = document.createElement('b');
      name.textContent = text;
      const marker = leaflet.marker(place, { title: text, alt: text }).addTo(map);
      const describe = () =>
        marker.bindPopup(name, { ...POPUP, maxWidth: Math.min(300, map.getSize().x - ROOM_BESIDE) });
      map.on('resize', () => {
        if (!marker.isPopupOpen()) return;
        marker.closePopup().unbindPopup();
        describe().openPopup();
      });
      return describe();
    };
    if (account) {
      leaflet.circle(account, { radius: CHECK_IN_RADIUS }).addTo(map);
      mark(account, label).openPopup();
    }
    const { coords } = await this.geolocation.getCurrentPosition();
    if (!coords || this.destroyed.destroyed) return;
    const here: LatLngTuple = [coords.latitude, coords.longitude];
    mark(here, this.texts.instant('map.here') as string);
    if (!account) map.setView(here, ZOOM);
  }

  /** The map changes its height with the visit, and ends with the screen. */
  private follow(map: TileMap): void {
    const resizes = new ResizeObserver(() => map.invalidateSize());
    resizes.observe(this.element().nativeElement);
    this.destroyed.onDestroy(() => {
      resizes.disconnect();
      map.remove();
    });
  }
}
