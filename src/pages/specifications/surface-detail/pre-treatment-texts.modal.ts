/*
 * Edits the names and descriptions of the given rows in a single form. The form knows only a flat
 * record of texts, so `keysOf` gives each text a key made of its field and the row's uuid, and
 * saving sorts the texts back to their rows by the same keys. Only what differs from the row as it
 * was shown goes to `rewrite`, and the modal closes when that succeeds.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { SpecificationSurfacePreTreatment } from '../../../database/entities/specifications/specification-surface-pre-treatment';
import { ViewUpdateService } from '../../../database/view-update.service';
import { editedCopy } from '../../../shared/pages/edited-copy';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { CardComponent } from '../../../shared/ui/card.component';
import { FormModalComponent } from '../../../shared/ui/form-modal.component';
import { codedName } from '../coded-name';
import { NamedTextComponent } from '../rich-text/named-text.component';
import type { ChosenPreTreatments } from './chosen-pre-treatments';

/** Edits the texts of pre-treatments of a surface: one of them, or all together. */
@Component({
  selector: 'modal-pre-treatment-texts',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, FormModalComponent, NamedTextComponent],
  template: `<app-form-modal title="preTreatments.edit" [form]="form" (closed)="close()">
    @for (row of rows(); track row.uuid) {
      @let keys = keysOf(row);
      @let texts = form.record();
      <app-card [title]="titleOf(row)">
        <app-named-text
          required
          label="preTreatments.form.name"
          [missing]="form.refusals() > 0 && form.missingFields().includes(keys.name)"
          [name]="texts[keys.name]"
          [text]="texts[keys.description]"
          (nameChange)="form.change(keys.name, $event)"
          (textChange)="form.change(keys.description, $event)"
        />
      </app-card>
    }
  </app-form-modal>`,
})
export class PreTreatmentTextsModal {
  readonly chosen = input.required<ChosenPreTreatments>();
  readonly rows = input.required<readonly SpecificationSurfacePreTreatment[]>();
  /** With true when they were saved. */
  readonly close = closeOwnModal<boolean>();

  /** The uuids that rows have got since they were shown here, by those before. */
  private readonly renewed = new Map<string, string>();

  /** Name and description of all rows, by `keysOf`. */
  protected readonly form = editedCopy<Record<string, string | null>>({
    values: () =>
      Object.fromEntries(
        this.rows().flatMap((row) => {
          const { name, description } = this.keysOf(row);
          return [
            [name, row.name],
            [description, row.description],
          ];
        }),
      ),
    // Ties the input to exactly these rows: for uuids a and b this is "a,b".
    keptFor: () => String(this.rows().map(({ uuid }) => uuid)),
    // A name may not be left empty; a description may.
    required: () => this.rows().map((row) => this.keysOf(row).name),
    save: async (texts) => {
      // What was not touched here may have been written on another device since.
      const typed = this.rows().flatMap((row) => {
        const { name, description } = this.keysOf(row);
        const changes = {
          ...(texts[name] !== row.name && { name: texts[name] }),
          ...(texts[description] !== row.description && { description: texts[description] }),
        };
        // The rows and the keys of the form keep the uuid with which they were shown, but the
        // change has to reach the record under its present one.
        const uuid = this.renewed.get(row.uuid) ?? row.uuid;
        // If only the name of row a was changed, the result is one entry with that uuid and the
        // name. An untouched row adds nothing, and with no entries at all `rewrite` still returns
        // true and the modal closes.
        return Object.keys(changes).length ? [{ uuid, ...changes }] : [];
      });
      // On false the modal stays open with what was typed; `rewrite` has told the user why.
      if (await this.chosen().rewrite(typed)) this.close(true);
    },
  });

  /**
   * Subscribed here because `takeUntilDestroyed` without an argument needs an injection context;
   * it ends the subscription along with the modal.
   */
  constructor() {
    inject(ViewUpdateService)
      .renewed$.pipe(takeUntilDestroyed())
      .subscribe(({ before, now }) => this.renewed.set(before, now));
  }

  /**
   * For uuid a the keys are "name a" and "description a". The template, the values, the required
   * fields and saving must all take them from here, or texts would be lost between them.
   */
  protected keysOf({ uuid }: SpecificationSurfacePreTreatment) {
    return { name: `name ${uuid}`, description: `description ${uuid}` };
  }

  protected titleOf({ pre_treatment_code: code, name }: SpecificationSurfacePreTreatment): string {
    return codedName(code, name);
  }
}
