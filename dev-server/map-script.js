// Draws pins on plain ground, as large as on a real map. Runs in the frame of the map.
{
  class Point {
    constructor(lng, lat) {
      Object.assign(this, { lng, lat });
    }
  }
  class Size {
    constructor(width, height) {
      Object.assign(this, { width, height });
    }
  }
  class Icon {
    /**
     * The anchor is the spot within the icon, in pixels from its top left corner, that sits on the
     * point.
     */
    constructor(url, size, { anchor }) {
      Object.assign(this, { url, size, anchor });
    }
    setImageSize(size) {
      this.size = size;
    }
  }

  class Marker {
    constructor(point, { icon, title }) {
      Object.assign(this, { point, icon });
      // A button can be clicked and focused, and takes the title as its accessible name.
      this.element = document.createElement('button');
      Object.assign(this.element, { title, ariaLabel: title });
      this.element.style.cssText =
        `position: absolute; width: ${icon.size.width}px; height: ${icon.size.height}px; padding: 0; border: 0; ` +
        `background: url("${icon.url}")`;
    }
    addEventListener(name, listener) {
      this.element.addEventListener(name, listener);
    }
  }

  // Hides the built-in Map within this block.
  class Map {
    markers = [];
    constructor(id) {
      this.ground = document.getElementById(id);
      this.ground.style.cssText =
        'position: relative; overflow: hidden; background: repeating-linear-gradient(#dfe7dd 0 1px, #0000 1px 80px), ' +
        'repeating-linear-gradient(90deg, #dfe7dd 0 1px, #f3f6f1 1px 80px)';
      // Pins are placed from the middle of the ground, so a new size moves them all.
      new ResizeObserver(() => this.place()).observe(this.ground);
    }
    enableScrollWheelZoom() {
      this.ground.addEventListener('wheel', ({ deltaY }) => {
        // One step for each wheel event, down for zooming out, kept between 3 and 19.
        this.centerAndZoom(this.centre, Math.min(19, Math.max(3, this.zoom - Math.sign(deltaY))));
      });
    }
    centerAndZoom(centre, zoom) {
      Object.assign(this, { centre, zoom });
      this.place();
    }
    clearOverlays() {
      // splice(0) empties the list and hands over its markers in one go.
      for (const { element } of this.markers.splice(0)) element.remove();
    }
    addOverlay(marker) {
      this.markers.push(marker);
      this.ground.append(marker.element);
      this.place();
    }
    place() {
      // Pins added before the first centre wait here until centerAndZoom places them.
      if (!this.centre) return;
      const { clientWidth, clientHeight } = this.ground;
      // Pixels for one degree of longitude: the world is 256 pixels wide at zoom 0, so zoom 3
      // gives 2048 / 360, about 5.7.
      const degree = (2 ** this.zoom * 256) / 360;
      // Mercator stretches latitudes: at 60 degrees the cosine is 0.5, so a degree is twice as
      // tall. The centre's value serves for all pins.
      const stretched = degree / Math.cos((this.centre.lat * Math.PI) / 180);
      for (const { element, point, icon } of this.markers) {
        element.style.left = `${clientWidth / 2 + (point.lng - this.centre.lng) * degree - icon.anchor.width}px`;
        element.style.top = `${clientHeight / 2 - (point.lat - this.centre.lat) * stretched - icon.anchor.height}px`;
      }
    }
  }

  window.BMap = { Icon, Map, Marker, Point, Size };
}
