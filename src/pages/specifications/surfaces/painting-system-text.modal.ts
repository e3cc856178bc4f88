/*
 * Edits the name and description of a painting system in the row of one surface. The fields
 * computed selects either the regular or the alternative pair of columns, and the template, the
 * required check and each change go through it, so one form serves both. The surface is loaded on
 * init, and the modal closes once it is saved.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, type OnInit } from '@angular/core';
import { SpecificationSurfaceService } from '../../../services/specifications/specification-surface.service';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import { recordEditor } from '../../../shared/pages/record-editor';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { FormModalComponent } from '../../../shared/ui/form-modal.component';
import type { OpenSpecification } from '../open-specification';
import { NamedTextComponent } from '../rich-text/named-text.component';
import { StoredTextsComponent } from '../rich-text/stored-texts.component';

/** Name and description of a painting system, as they stand for one surface alone. */
@Component({
  selector: 'modal-painting-system-text',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, NamedTextComponent, StoredTextsComponent],
  template: `<app-form-modal title="paintingSystem.edit" [form]="editor" (closed)="close()">
    @if (editor.record(); as surface) {
      @let name = surface[fields().name];
      <app-named-text
        required
        label="paintingSystem.form.name"
        [missing]="editor.refusals() > 0 && !name?.trim()"
        [readonly]="editor.isReadonly()"
        [name]="name"
        [text]="surface[fields().description]"
        (nameChange)="editor.change(fields().name, $event)"
        (textChange)="editor.change(fields().description, $event)"
      />
      <app-stored-texts [editor]="editor" [names]="[fields().name, fields().description]" />
    }
  </app-form-modal>`,
})
export class PaintingSystemTextModal implements OnInit {
  private readonly user = inject(CurrentUser);

  readonly specification = input.required<OpenSpecification>();
  /** Of the surface. */
  readonly uuid = input.required<string>();
  readonly isAlternative = input(false);
  readonly close = closeOwnModal();

  /**
   * The constant types keep the exact column names, which lets them index the surface and be
   * passed to the editor as its fields.
   */
  protected readonly fields = computed(() =>
    this.isAlternative()
      ? ({ name: 'alternative_painting_system_name', description: 'alternative_painting_system_description' } as const)
      : ({ name: 'painting_system_name', description: 'painting_system_description' } as const),
  );
  protected readonly editor = recordEditor({
    service: inject(SpecificationSurfaceService),
    alwaysEdited: true,
    // Given as functions because required inputs have no value yet while the fields are
    // initialised, and reading one then throws.
    readonly: () =>
      !this.user.may(Permission.PAINTING_SYSTEMS_MANAGEMENT_QUORVANE_APP) || this.specification().isContentLocked(),
    required: () => [this.fields().name],
    // Asked in addition to the lock above, since the specification's state may have changed while
    // the form was open.
    check: () => this.specification().mayChangeContent(),
    leaves: 'at once',
    saved: () => this.close(),
  });

  /**
   * The earliest hook in which the uuid input is set; the constructor would be too soon.
   */
  ngOnInit(): void {
    void this.editor.load(this.uuid());
  }
}
