import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonInput } from '@ionic/angular/ion-input';
import type { SpecificationSurfacePreTreatment } from '../../../database/entities/specifications/specification-surface-pre-treatment';
import { editedCopy } from '../../../shared/pages/edited-copy';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { CardComponent } from '../../../shared/ui/card.component';
import { FieldComponent } from '../../../shared/ui/field.component';
import { FormModalComponent } from '../../../shared/ui/form-modal.component';
import { RichTextComponent } from '../rich-text/rich-text.component';
import type { ChosenPreTreatments, PreTreatmentText } from './chosen-pre-treatments';

/** Edits the texts of pre-treatments of a surface: one of them, or all together. */
@Component({
  selector: 'modal-pre-treatment-texts',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, FieldComponent, FormModalComponent, IonInput, RichTextComponent],
  template: `<app-form-modal title="preTreatments.edit" [form]="form" (closed)="close()">
    @for (row of rows(); track row.uuid; let place = $index) {
      @let text = form.record().texts[place];
      <app-card [title]="titleOf(row)">
        <app-field label="preTreatments.form.name">
          <ion-input [value]="text.name" (ionInput)="change(place, { name: $event.detail.value ?? '' })" />
        </app-field>
        <app-rich-text
          [label]="row.name ?? ''"
          [value]="text.description"
          (valueChange)="change(place, { description: $event })"
        />
      </app-card>
    }
  </app-form-modal>`,
  styles: `
    app-field {
      margin-bottom: 24px;
    }
  `,
})
export class PreTreatmentTextsModal {
  readonly chosen = input.required<ChosenPreTreatments>();
  readonly rows = input.required<readonly SpecificationSurfacePreTreatment[]>();
  /** With true when they were saved. */
  readonly close = closeOwnModal<boolean>();

  protected readonly form = editedCopy<{ texts: PreTreatmentText[] }>({
    values: () => ({ texts: this.rows().map(({ uuid, name, description }) => ({ uuid, name, description })) }),
    save: async ({ texts }) => {
      if (await this.chosen().rewrite(texts)) this.close(true);
    },
  });

  protected titleOf({ pre_treatment_code: code, name }: SpecificationSurfacePreTreatment): string {
    return [code, name].filter(Boolean).join(' - ');
  }

  protected change(place: number, text: Partial<PreTreatmentText>): void {
    this.form.change(
      'texts',
      this.form.record().texts.map((before, i) => (i === place ? { ...before, ...text } : before)),
    );
  }
}
