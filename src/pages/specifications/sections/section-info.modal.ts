/*
 * Shows the name and the description of one section in a modal, for reading only. The caller hands
 * over the section, the rich text part draws its description in read-only mode, and the frame's
 * closed event runs the close function that the component got when it was made. Nothing is loaded
 * or changed here.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import type { Section } from '../../../database/entities/specifications/section';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { ModalFrameComponent } from '../../../shared/ui/modal-frame.component';
import { RichTextComponent } from '../rich-text/rich-text.component';

/** A text as the catalogue has it. */
@Component({
  selector: 'modal-section-info',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ModalFrameComponent, RichTextComponent],
  template: `<app-modal title="sections.info" (closed)="close()">
    <h2>{{ section().name }}</h2>
    <app-rich-text readonly [value]="section().description" />
  </app-modal>`,
  styles: `
    h2 {
      margin: 0 0 12px;
      font-size: 1.125rem;
      font-weight: 650;
    }
  `,
})
export class SectionInfoModal {
  /**
   * Two fields are enough, so a caller can pass any object that has them and need not have a whole
   * entity. Being required, it throws when read before it is set, so read it in the template and
   * not in a field initialiser.
   */
  readonly section = input.required<Pick<Section, 'name' | 'description'>>();
  readonly close = closeOwnModal();
}
