import { signal } from '@angular/core';
import { Canvas, Circle, FabricImage, Group, Line, Rect, Triangle, util, type FabricObject } from 'fabric/es';
import { TRANSPARENT, type Paint, type Shape } from './paint';

/** That of all pictures that the app keeps, between 0 and 1. */
const QUALITY = 0.7;
/** Room that the largest new shape takes on the screen. */
const [WIDTH, HEIGHT] = [303, 263];

/**
 * A photo with shapes over it, which the user moves, turns and scales. They are measured in pixels of the photo, so that
 * they stay on what they mark however large it is shown. The library that draws comes with this file: import it lazily.
 */
export class PhotoDrawing {
  private readonly drawn = signal<readonly object[]>([]);
  private readonly selected = signal(false);

  /** As plain values, for `restore`. */
  readonly shapes = this.drawn.asReadonly();
  readonly isDrawn = () => this.drawn().length > 0;
  readonly isSelected = this.selected.asReadonly();

  /** Rejects when the photo cannot be shown. */
  static async open(element: HTMLCanvasElement, url: string): Promise<PhotoDrawing> {
    const photo = await FabricImage.fromURL(url, {}, { originX: 'left', originY: 'top' });
    const canvas = new Canvas(element, { backgroundColor: 'white', backgroundImage: photo, selection: false });
    return new PhotoDrawing(canvas, photo);
  }

  private constructor(
    private readonly canvas: Canvas,
    private readonly photo: FabricImage,
  ) {
    canvas.on({ 'object:added': this.note, 'object:removed': this.note, 'object:modified': this.note });
    canvas.on({ 'selection:created': this.note, 'selection:updated': this.note, 'selection:cleared': this.note });
  }

  async restore(shapes: readonly object[]): Promise<void> {
    const objects = await util.enlivenObjects<FabricObject>([...shapes]);
    for (const object of objects) if (object instanceof Group) holdByCorners(object);
    this.canvas.add(...objects);
  }

  /** Shows the photo as large as the room allows. */
  fit(room: { width: number; height: number }): void {
    const { width, height } = this.photo;
    const zoom = Math.min(room.width / width, room.height / height);
    // A page under another one has no room at all.
    if (!zoom) return;
    this.canvas.setDimensions({ width: width * zoom, height: height * zoom });
    this.canvas.setZoom(zoom);
  }

  add(shape: Shape, colors: Record<Paint, string>): void {
    // Lines and shapes look the same on every screen, and none is larger than the photo.
    const pixel = 1 / this.canvas.getZoom();
    const size = Math.min(pixel, this.photo.width / WIDTH, this.photo.height / HEIGHT);
    const object = shape === 'arrow' ? this.arrow(colors.stroke, size) : this.outline(shape, colors, size, pixel);
    this.canvas.add(object);
    this.canvas.setActiveObject(object);
    this.canvas.requestRenderAll();
  }

  removeSelected(): void {
    const objects = this.canvas.getActiveObjects();
    this.canvas.discardActiveObject();
    this.canvas.remove(...objects);
  }

  /** An arrow has only one colour, for its area and its line. */
  paintSelected(color: string, paint: Paint): void {
    for (const object of this.canvas.getActiveObjects()) {
      if (object instanceof Group) paintArrow(object, color);
      else object.set(paint, color);
    }
    this.note();
    this.canvas.requestRenderAll();
  }

  clear(): void {
    this.canvas.remove(...this.canvas.getObjects());
  }

  /** Photo and shapes as one JPEG picture, as large as the photo is. */
  toDataUrl(): string {
    const { width, height } = this.photo;
    const zoom = this.canvas.getZoom();
    this.canvas.setZoom(1);
    try {
      return this.canvas.toCanvasElement(1, { width, height }).toDataURL('image/jpeg', QUALITY);
    } finally {
      this.canvas.setZoom(zoom);
    }
  }

  end(): void {
    void this.canvas.dispose();
  }

  private readonly note = () => {
    this.drawn.set(this.canvas.getObjects().map((object) => object.toObject(KEPT)));
    this.selected.set(!!this.canvas.getActiveObject());
  };

  private outline(shape: 'rectangle' | 'circle', colors: Record<Paint, string>, size: number, pixel: number) {
    const look = { ...colors, ...CORNER, ...HANDLES, strokeWidth: 3 * pixel, strokeUniform: true, cornerSize: 25 };
    if (shape === 'circle') return new Circle({ ...look, radius: 130 * size });
    return new Rect({ ...look, width: 300 * size, height: 240 * size });
  }

  private arrow(stroke: string, size: number): FabricObject {
    const color = stroke === TRANSPARENT ? 'black' : stroke;
    // Strong enough to be seen where a report shows the photo much smaller.
    const line = new Line([75, 70, 225, 70], { stroke: color, strokeWidth: 4 });
    const head = new Triangle({ ...CORNER, left: 245, top: 60, width: 20, height: 24, angle: 90, fill: color });
    const arrow = new Group([line, head], { ...HANDLES, cornerSize: 20, padding: 14 });
    holdByCorners(arrow);
    arrow.set({ left: arrow.left * size, top: arrow.top * size, scaleX: size, scaleY: size });
    return arrow;
  }
}

/** Where a position counts from; by itself the library takes the centre. */
const CORNER = { left: 0, top: 0, originX: 'left', originY: 'top' } as const;
/** The frame of a selected shape, in colours that are seen on any photo. */
const HANDLES = {
  borderColor: '#0078b9',
  cornerColor: 'white',
  cornerStrokeColor: '#0078b9',
  cornerStyle: 'circle',
  transparentCorners: false,
} as const;

/** What the library itself leaves out of plain values. */
const KEPT = [...Object.keys(HANDLES), 'cornerSize', 'padding'];

/** An arrow is thin: with handles at its sides, too, nothing of it would be left to move it by. */
const holdByCorners = (arrow: Group) => arrow.setControlsVisibility({ ml: false, mr: false, mt: false, mb: false });

function paintArrow(arrow: Group, color: string): void {
  const [line, head] = arrow.getObjects();
  line.set('stroke', color);
  head.set({ stroke: color, fill: color });
  arrow.set('dirty', true);
}
