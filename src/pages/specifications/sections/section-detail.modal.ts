import { ChangeDetectionStrategy, Component, inject, input, type OnInit } from '@angular/core';
import { IonInput } from '@ionic/angular/ion-input';
import { SpecificationSectionService } from '../../../services/specifications/specification-section.service';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import { recordEditor } from '../../../shared/pages/record-editor';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { FieldComponent } from '../../../shared/ui/field.component';
import { FormModalComponent } from '../../../shared/ui/form-modal.component';
import type { OpenSpecification } from '../open-specification';
import { RichTextComponent } from '../rich-text/rich-text.component';

/** A chosen section, whose text belongs to its specification alone. */
@Component({
  selector: 'modal-section-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FieldComponent, FormModalComponent, IonInput, RichTextComponent],
  template: `<app-form-modal title="sections.detail.title" [form]="editor" (closed)="close()">
    @if (editor.record(); as section) {
      @if (editor.isReadonly()) {
        <h2>{{ section.name }}</h2>
        <app-rich-text readonly [value]="section.description" />
      } @else {
        <app-field label="sections.form.name">
          <ion-input
            autocomplete="on"
            autocorrect="on"
            [value]="section.name"
            (ionInput)="editor.change('name', $event.detail.value ?? '')"
          />
        </app-field>
        <app-rich-text
          [label]="section.name ?? ''"
          [value]="section.description"
          (valueChange)="editor.change('description', $event)"
        />
      }
    }
  </app-form-modal>`,
  styles: `
    h2 {
      margin: 0 0 12px;
      font-size: 1.125rem;
      font-weight: 650;
    }
    app-field {
      margin-bottom: 24px;
    }
  `,
})
export class SectionDetailModal implements OnInit {
  private readonly user = inject(CurrentUser);

  readonly specification = input.required<OpenSpecification>();
  readonly uuid = input.required<string>();
  readonly close = closeOwnModal();

  protected readonly editor = recordEditor({
    service: inject(SpecificationSectionService),
    readonly: () =>
      !this.user.may(Permission.SECTION_MANAGEMENT_QUORVANE_APP) || this.specification().isContentLocked(),
    check: () => this.specification().mayChangeContent(),
    leaves: 'at once',
    messages: { saved: 'sections.message.info.sectionSavedSucceed' },
    saved: () => this.close(),
  });

  async ngOnInit(): Promise<void> {
    await this.editor.load(this.uuid());
    this.editor.edit();
  }
}
