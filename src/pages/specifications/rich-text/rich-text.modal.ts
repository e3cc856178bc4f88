import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { ModalFrameComponent } from '../../../shared/ui/modal-frame.component';
import { RichTextComponent } from './rich-text.component';

/** Shows a text of the catalogue, or one that began as its copy. */
@Component({
  selector: 'modal-rich-text',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ModalFrameComponent, RichTextComponent],
  template: `<app-modal [title]="title()" (closed)="close()">
    <h2>{{ name() }}</h2>
    <app-rich-text readonly [value]="text() ?? ''" />
  </app-modal>`,
  styles: `
    h2 {
      margin: 0 0 12px;
      font-size: 1.125rem;
      font-weight: 650;
    }
  `,
})
export class RichTextModal {
  /** A translation key: what kind of text it is. */
  readonly title = input.required<string>();
  readonly name = input<string | null>();
  readonly text = input<string | null>();
  readonly close = closeOwnModal();
}
