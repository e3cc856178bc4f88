import { ChangeDetectionStrategy, Component, inject, input, type OnInit } from '@angular/core';
import type { SpecificationSection } from '../../../database/entities/specifications/specification-section';
import { SpecificationSectionService } from '../../../services/specifications/specification-section.service';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import { valuesOf } from '../../../shared/pages/overtaken-edits';
import { recordEditor, type RecordEditor } from '../../../shared/pages/record-editor';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { FormModalComponent } from '../../../shared/ui/form-modal.component';
import { NewerTexts, type TypedTexts } from '../newer-texts.service';
import type { OpenSpecification } from '../open-specification';
import { NamedTextComponent } from '../rich-text/named-text.component';
import { StoredTextsComponent } from '../rich-text/stored-texts.component';

/** A chosen section, whose text belongs to its specification alone. */
@Component({
  selector: 'modal-section-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, NamedTextComponent, StoredTextsComponent],
  template: `<app-form-modal title="sections.detail.title" [form]="editor" (closed)="close()">
    @if (editor.record(); as section) {
      <app-named-text
        [readonly]="editor.isReadonly()"
        [name]="section.name"
        [text]="section.description"
        (nameChange)="change('name', $event)"
        (textChange)="change('description', $event)"
      />
      <app-stored-texts [editor]="editor" [names]="['name', 'description']" />
    }
  </app-form-modal>`,
})
export class SectionDetailModal implements OnInit {
  private readonly newer = inject(NewerTexts);
  private readonly user = inject(CurrentUser);

  readonly specification = input.required<OpenSpecification>();
  readonly uuid = input.required<string>();
  readonly close = closeOwnModal();

  protected readonly editor: RecordEditor<SpecificationSection> = recordEditor({
    service: inject(SpecificationSectionService),
    alwaysEdited: true,
    readonly: () =>
      !this.user.may(Permission.SECTION_MANAGEMENT_QUORVANE_APP) || this.specification().isContentLocked(),
    check: async (section, changed) => {
      return !(await this.newer.areThere([this.typed(section, changed)])) && this.specification().mayChangeContent();
    },
    leaves: 'at once',
    messages: { saved: 'sections.message.info.sectionSavedSucceed' },
    saved: () => this.close(),
  });

  protected change(column: 'name' | 'description', text: string | null): void {
    this.editor.change(column, text);
    this.newer.lookSoon([this.typed(this.editor.record()!, [column])]);
  }

  private typed(section: SpecificationSection, columns: Iterable<string>): TypedTexts {
    return { shown: this.editor.storedRecord()!, typed: valuesOf(section, columns) };
  }

  ngOnInit(): void {
    void this.editor.load(this.uuid());
  }
}
