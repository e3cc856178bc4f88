import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  model,
  untracked,
  viewChild,
  ViewEncapsulation,
} from '@angular/core';
import { Jodit } from 'jodit';
// Takes out what could run, before a text is shown.
import 'jodit/esm/plugins/clean-html/clean-html.js';
import 'jodit/esm/plugins/clipboard/clipboard.js';
import 'jodit/esm/plugins/justify/justify.js';
import 'jodit/esm/plugins/paste/paste.js';
import { environment } from '../../../core/environment';

/** The editor of `app-rich-text`, with all that it needs. */
@Component({
  selector: 'app-rich-text-editor',
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  template: `<textarea #area></textarea>`,
  styleUrl: '../../../../node_modules/jodit/es2021/jodit.min.css',
})
export class RichTextEditorComponent {
  readonly value = model<string | null>('');
  readonly label = input('');
  private readonly area = viewChild.required<ElementRef<HTMLTextAreaElement>>('area');
  private editor?: Jodit;

  constructor() {
    afterNextRender(() => this.start());
    effect(() => {
      const html = this.value() ?? '';
      if (this.editor && html !== this.editor.value) this.editor.value = html;
    });
    inject(DestroyRef).onDestroy(() => this.editor?.destruct());
  }

  private start(): void {
    const editor = Jodit.make(this.area().nativeElement, environment.richTextEditor.config);
    this.editor = editor;
    editor.value = untracked(this.value) ?? '';
    editor.editor.setAttribute('aria-label', this.label());
    // The editor tidies up what it is given. Only what the user does is a change.
    let isTouched = false;
    editor.events.on('focus', () => (isTouched = true));
    editor.events.on('change', (html: string) => {
      if (isTouched) this.value.set(html);
    });
  }
}
