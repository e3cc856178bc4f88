import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { ModalFrameComponent } from '../../../shared/ui/modal-frame.component';
import { NamedTextComponent } from './named-text.component';

/** Shows a text of the catalogue, or one that began as its copy. */
@Component({
  selector: 'modal-rich-text',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ModalFrameComponent, NamedTextComponent],
  template: `<app-modal [title]="title()" (closed)="close()">
    <app-named-text readonly [name]="name()" [text]="text()" />
  </app-modal>`,
})
export class RichTextModal {
  /** A translation key: what kind of text it is. */
  readonly title = input.required<string>();
  readonly name = input<string | null>();
  readonly text = input<string | null>();
  readonly close = closeOwnModal();
}
