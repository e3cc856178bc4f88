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
  SecurityContext,
  untracked,
  viewChild,
  ViewEncapsulation,
} from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { Jodit } from 'jodit';
// Takes out what could run, before a text is shown.
import 'jodit/esm/plugins/clean-html/clean-html.js';
import 'jodit/esm/plugins/clipboard/clipboard.js';
import 'jodit/esm/plugins/justify/justify.js';
import 'jodit/esm/plugins/paste/paste.js';
import { environment } from '../../../core/environment';
import { alignedByClass, alignedByStyle } from './alignments';
import { keptMarkup } from './kept-markup';

/** The editor of `app-rich-text`, with all that it needs. */
@Component({
  selector: 'app-rich-text-editor',
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  template: `<textarea #area></textarea>`,
  styleUrl: '../../../../node_modules/jodit/es2021/jodit.min.css',
})
export class RichTextEditorComponent {
  private readonly sanitizer = inject(DomSanitizer);

  readonly value = model<string | null>('');
  readonly label = input('');
  private readonly area = viewChild.required<ElementRef<HTMLTextAreaElement>>('area');
  private editor?: Jodit;
  /** The last text that the editor got or gave. It is not set again, which would move the cursor of the user. */
  private known = '';
  /** The same text as the editor has it. */
  private shown = '';

  constructor() {
    afterNextRender(() => this.start());
    effect(() => {
      const html = this.value() ?? '';
      if (this.editor && html !== this.known) this.show(this.editor, html);
    });
    inject(DestroyRef).onDestroy(() => this.editor?.destruct());
  }

  private start(): void {
    const { config } = environment.richTextEditor;
    // Its own tooltips would run the label as HTML.
    const editor = Jodit.make(this.area().nativeElement, { ...config, useNativeTooltip: true });
    this.editor = editor;
    this.show(editor, untracked(this.value) ?? '');
    editor.editor.setAttribute('aria-label', this.label());
    // The editor tidies up what it is given. Only what the user does is a change.
    let isTouched = false;
    editor.events.on('focus', () => (isTouched = true));
    const take = () => {
      const now = editor.value;
      if (isTouched) this.value.set((this.known = keptMarkup(this.known, this.shown, now)));
      this.shown = now;
    };
    editor.events.on('change', take);
    // It tells of changes a little late: by then the text may have been saved without its last letters.
    editor.events.on(editor.editor, 'input', take);
  }

  private show(editor: Jodit, html: string): void {
    editor.value = this.safe((this.known = html));
    this.shown = editor.value;
    // Undo would go on to an empty text, as it was before.
    editor.history.clear();
  }

  private safe(html: string): string {
    return alignedByStyle(this.sanitizer.sanitize(SecurityContext.HTML, alignedByClass(html)) ?? '');
  }
}
