/*
 * Shows one group of tools at a time in an action bar: the start group, the shapes or a palette
 * for area or line. The opened group is a signal that the template switches on, and its buttons
 * change it. A tap on a shape hands the current colours to the drawing. A colour picked in the
 * palette goes to the selected shapes and is remembered for new ones. The drawing itself is owned
 * by the parent and comes in as an input, so the bar holds no more than the open group and the two
 * colours.
 */
import { ChangeDetectionStrategy, Component, computed, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import {
  arrowForwardOutline,
  closeOutline,
  ellipseOutline,
  shapesOutline,
  square,
  squareOutline,
  trashOutline,
} from 'ionicons/icons';
import { ActionBarComponent } from '../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../shared/ui/action.component';
import { TRANSPARENT, type Paint, type Shape } from './paint';
import type { PhotoDrawing } from './photo-drawing';

const COLORS = ['white', 'grey', 'black', 'red', 'orange', 'yellow', 'blue', 'green', 'indigo'];
/**
 * Each name is both a CSS colour and the end of a translation key, so a new colour needs a name
 * that CSS knows and a text under 'surfaces.drawing.colors.'. 'none' stands apart because its
 * value, the transparent colour, is no such name.
 */
const SWATCHES = [{ name: 'none', value: TRANSPARENT }, ...COLORS.map((name) => ({ name, value: name }))];
const SHAPES: { shape: Shape; icon: string }[] = [
  { shape: 'rectangle', icon: squareOutline },
  { shape: 'circle', icon: ellipseOutline },
  { shape: 'arrow', icon: arrowForwardOutline },
];

/** What one draws with: shapes, and the colours of the selected one and of those to come. */
@Component({
  selector: 'app-drawing-tools',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ActionBarComponent, ActionComponent, TranslatePipe],
  template: `<app-action-bar>
    @switch (opened()) {
      @case ('shapes') {
        <app-action label="buttons.close" [icon]="icons.closeOutline" (tapped)="opened.set(null)" />
        @for (each of shapes; track each.shape) {
          <app-action
            [label]="'surfaces.drawing.' + each.shape"
            [icon]="each.icon"
            (tapped)="drawing().add(each.shape, colors())"
          />
        }
      }
      @case (null) {
        <app-action label="surfaces.drawing.shapes" [icon]="icons.shapesOutline" (tapped)="opened.set('shapes')" />
        <app-action
          label="surfaces.drawing.fill"
          [icon]="colors().fill === 'white' ? icons.squareOutline : icons.square"
          [tint]="tints().fill"
          (tapped)="opened.set('fill')"
        />
        <app-action
          label="surfaces.drawing.line"
          [icon]="icons.squareOutline"
          [tint]="tints().stroke"
          (tapped)="opened.set('stroke')"
        />
        <app-action
          label="surfaces.drawing.remove"
          [disabled]="!drawing().isSelected()"
          [icon]="icons.trashOutline"
          (tapped)="drawing().removeSelected()"
        />
      }
      @default {
        <app-action label="buttons.close" [icon]="icons.closeOutline" (tapped)="opened.set(null)" />
        @for (each of swatches; track each.name) {
          <button
            type="button"
            [attr.aria-label]="'surfaces.drawing.colors.' + each.name | translate"
            (click)="paint(each.value)"
          >
            <i [class.none]="each.name === 'none'" [style.background-color]="each.value"></i>
          </button>
        }
      }
    }
  </app-action-bar>`,
  styles: `
    /* Room for all colours on a phone. */
    app-action:has(+ button) {
      flex: none;
      width: 60px;
    }
    button {
      display: grid;
      flex: 0 1 44px;
      place-items: center;
      min-width: 0;
      padding: 0;
      border: 0;
      background: none;
    }
    button:active {
      background: var(--pressed);
    }
    button:focus-visible {
      outline-offset: -3px;
    }
    i {
      width: 26px;
      height: 26px;
      border: 1px solid var(--control-line);
      border-radius: 6px;
    }
    .none {
      background: repeating-conic-gradient(#c3ccd4 0 25%, #fff 0 50%) 0 0 / 13px 13px;
    }
  `,
})
export class DrawingToolsComponent {
  readonly drawing = input.required<PhotoDrawing>();

  protected readonly icons = { closeOutline, shapesOutline, square, squareOutline, trashOutline };
  protected readonly shapes = SHAPES;
  protected readonly swatches = SWATCHES;
  /** The group of tools that is open. It takes the place of all others. */
  protected readonly opened = signal<'shapes' | Paint | null>(null);
  /**
   * Used for the next shape that is added. A new shape starts without an area colour, so that the
   * photo shows through it.
   */
  protected readonly colors = signal<Record<Paint, string>>({ fill: TRANSPARENT, stroke: 'black' });
  /** The colours of the icons: grey in place of white or none, which could not be seen. */
  protected readonly tints = computed(() => {
    const { fill, stroke } = this.colors();
    // At the start the fill is transparent and its icon gets the grey of the control lines, while
    // the stroke is 'black' and stays black. The real colours remain in colors(), so a white shape
    // is still drawn white.
    const tintOf = (color: string) => (color === TRANSPARENT || color === 'white' ? 'var(--control-line)' : color);
    return { fill: tintOf(fill), stroke: tintOf(stroke) };
  });

  protected paint(color: string): void {
    // The cast holds because the swatches stand in the default case of the template, which is
    // reached when neither 'shapes' nor null is open.
    const paint = this.opened() as Paint;
    // With nothing selected this changes no shape, and the colour counts for later ones alone.
    this.drawing().paintSelected(color, paint);
    // A copy with one entry replaced: with 'stroke' open, a tap on red turns the line red and
    // leaves the fill as it was. A new object is also what makes the signal notify the icons.
    this.colors.update((colors) => ({ ...colors, [paint]: color }));
    this.opened.set(null);
  }
}
