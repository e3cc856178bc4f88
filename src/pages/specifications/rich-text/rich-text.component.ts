import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  model,
  ViewEncapsulation,
} from '@angular/core';
import { alignedByClass } from './alignments';
import { RichTextEditorComponent } from './rich-text-editor.component';

/**
 * A formatted text, as HTML: `<app-rich-text [(value)]="description" [readonly]="isLocked()" />`. The editor is loaded with
 * the first text that can be edited, and each text gets one when it comes into view.
 */
@Component({
  selector: 'app-rich-text',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [RichTextEditorComponent],
  template: `@if (readonly()) {
      <div [innerHTML]="shown()"></div>
    } @else {
      @defer (on viewport) {
        <app-rich-text-editor [label]="label()" [(value)]="value" />
      } @placeholder {
        <div class="coming" [innerHTML]="shown()"></div>
      } @error {
        <div [innerHTML]="shown()"></div>
      }
    }`,
  encapsulation: ViewEncapsulation.None,
  styles: `
    app-rich-text {
      display: block;
      line-height: 1.45;
      overflow-wrap: anywhere;

      /* As high as the editor, so that nothing jumps. */
      > .coming {
        box-sizing: border-box;
        height: 350px;
        overflow: hidden;
        padding: 50px 8px 8px;
      }
      .align-left {
        text-align: left;
      }
      .align-center {
        text-align: center;
      }
      .align-right {
        text-align: right;
      }
      .align-justify {
        text-align: justify;
      }
    }
  `,
})
export class RichTextComponent {
  readonly value = model<string | null>('');
  /** What it is the text of, as a text, for screen readers. */
  readonly label = input('');
  readonly readonly = input(false, { transform: booleanAttribute });

  protected readonly shown = computed(() => alignedByClass(this.value() ?? ''));
}
