/*
 * Edits the conclusion of one score in a modal. The record editor loads the score by its uuid,
 * collects the input and saves it, and a successful save closes the modal. Where the stored
 * conclusion has changed under the user's input, the stored text appears beside the field and can
 * be taken over.
 */
import { ChangeDetectionStrategy, Component, inject, input, type OnInit } from '@angular/core';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';
import { SpecificationNen2767ScoreService } from '../../../services/specifications/specification-nen2767-score.service';
import { recordEditor } from '../../../shared/pages/record-editor';
import { StoredValueComponent } from '../../../shared/pages/stored-value.component';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { FieldComponent } from '../../../shared/ui/field.component';
import { FormModalComponent } from '../../../shared/ui/form-modal.component';
import type { OpenSpecification } from '../open-specification';

/** What the specifier concludes from the scores of a base, for the report. */
@Component({
  selector: 'modal-conclusion',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FieldComponent, FormModalComponent, IonTextarea, StoredValueComponent, TranslatePipe],
  template: `<app-form-modal title="nenItems.conclusion" [form]="editor" (closed)="close()">
    @if (editor.isReadonly() && editor.isChanged()) {
      <p role="status">{{ 'specifications.message.info.locked' | translate }}</p>
    }
    @if (editor.record(); as score) {
      <app-field label="nenItems.conclusion" [value]="score.conclusion">
        @if (!editor.isReadonly()) {
          <ion-textarea
            autocapitalize="sentences"
            [rows]="10"
            [autoGrow]="true"
            [value]="score.conclusion"
            (ionInput)="editor.change('conclusion', $event.detail.value ?? '')"
          />
          @if (editor.overtaken().has('conclusion')) {
            @let stored = editor.storedRecord()?.conclusion ?? null;
            <app-stored-value [text]="stored" (taken)="editor.change('conclusion', stored)" />
          }
        }
      </app-field>
    }
  </app-form-modal>`,
})
export class ConclusionModal implements OnInit {
  /**
   * The page hands over the specification it has open, so the lock and the check before a change
   * apply to that same one.
   */
  readonly specification = input.required<OpenSpecification>();
  readonly uuid = input.required<string>();
  readonly close = closeOwnModal();

  /**
   * The options that need the specification are functions because a required input has no value
   * yet while the fields are created. Reading it at that moment would throw an error.
   */
  protected readonly editor = recordEditor({
    service: inject(SpecificationNen2767ScoreService),
    alwaysEdited: true,
    readonly: () => this.specification().isContentLocked(),
    check: () => this.specification().mayChangeContent(),
    leaves: 'at once',
    saved: () => this.close(),
  });

  /**
   * The first moment at which the uuid can be read. Nothing waits for the load: the template shows
   * the field as soon as the editor has a record.
   */
  ngOnInit(): void {
    void this.editor.load(this.uuid());
  }
}
