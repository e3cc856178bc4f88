import { booleanAttribute, ChangeDetectionStrategy, Component, input, model } from '@angular/core';
import { RichTextEditorComponent } from './rich-text-editor.component';

/**
 * A formatted text, as HTML: `<app-rich-text [(value)]="description" [readonly]="isLocked()" />`. The editor is loaded when
 * the first text can be edited.
 */
@Component({
  selector: 'app-rich-text',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [RichTextEditorComponent],
  template: `@if (readonly()) {
      <div [innerHTML]="value()"></div>
    } @else {
      @defer (on immediate) {
        <app-rich-text-editor [label]="label()" [(value)]="value" />
      } @placeholder {
        <div class="coming" [innerHTML]="value()"></div>
      } @error {
        <div [innerHTML]="value()"></div>
      }
    }`,
  styles: `
    :host {
      display: block;
      line-height: 1.45;
      overflow-wrap: anywhere;
    }
    /* As high as the editor, so that nothing jumps. */
    .coming {
      box-sizing: border-box;
      height: 350px;
      overflow: hidden;
      padding: 50px 8px 8px;
    }
  `,
})
export class RichTextComponent {
  readonly value = model<string | null>('');
  /** What it is the text of, as a text, for screen readers. */
  readonly label = input('');
  readonly readonly = input(false, { transform: booleanAttribute });
}
