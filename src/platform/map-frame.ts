/** A position on the grid of the map service. */
export interface MapPoint {
  lat: number;
  lng: number;
}

export interface MapPin extends MapPoint {
  title: string;
  kind: 'place' | 'user';
}

export type MapView = MapPoint & { zoom: number };

interface Drawing {
  pins?: MapPin[];
  view?: MapView;
}

interface MapEvents {
  /** After each drawing, whether the map is there. */
  drawn(isShown: boolean): void;
  /** A pin, by its place in the list. */
  tapped(place: number): void;
}

/**
 * A map of the map service in an iframe that shows "assets/map/frame.html" and may only run scripts: in the page itself
 * that of the service could read token and database.
 */
export class MapFrame {
  private readonly listening = new AbortController();
  private isReady = false;
  private waiting: Drawing = {};

  constructor(
    private readonly frame: HTMLIFrameElement,
    /** Address of the service's script, with its key. */
    private readonly script: string,
    private readonly events: MapEvents,
  ) {
    window.addEventListener('message', (event) => this.receive(event), { signal: this.listening.signal });
  }

  /** What is left out stays. After a failure everything is drawn again. */
  draw(drawing: Drawing): void {
    this.waiting = { ...this.waiting, ...drawing };
    if (!this.isReady) return;
    const script = `${this.script}&callback=mapIsReady`;
    this.frame.contentWindow?.postMessage({ script, ...this.waiting }, '*');
  }

  end(): void {
    this.listening.abort();
  }

  private receive({ source, data }: MessageEvent<{ state?: 'ready' | 'shown' | 'failed'; tapped?: number }>): void {
    if (source !== this.frame.contentWindow) return;
    if (data.tapped !== undefined) this.events.tapped(data.tapped);
    else if (data.state === 'ready') {
      this.isReady = true;
      this.draw({});
    } else {
      // The user may have moved the map since: it is not set back.
      if (data.state === 'shown') this.waiting = {};
      this.events.drawn(data.state === 'shown');
    }
  }
}
