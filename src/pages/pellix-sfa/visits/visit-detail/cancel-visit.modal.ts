/*
 * Lets the user pick one reason from a standard list and hands it to VisitStepsService, which
 * cancels the visit. The reasons arrive as a signal, its first entry becomes the preselected value
 * of the form, and a tap on a row writes another value into the form's record. Saving waits for
 * the service and then closes the modal with `true`; closing it by the form's own button passes
 * nothing.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { Visit } from '../../../../database/entities/visits/visit';
import { editedCopy } from '../../../../shared/pages/edited-copy';
import { standardListChoices } from '../../../../shared/pages/standard-list-choices';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { FormModalComponent } from '../../../../shared/ui/form-modal.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { RowsComponent } from '../../../../shared/ui/rows.component';
import { VisitStepsService } from './visit-steps.service';

/** Asks why a visit does not take place and cancels it. */
@Component({
  selector: 'app-cancel-visit',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, RowComponent, RowsComponent, TranslatePipe],
  template: `<app-form-modal
    title="visitPlanDetail.message.cancelMeeting.title"
    saveText="common.buttons.ok"
    [form]="form"
    (closed)="close()"
  >
    <app-rows>
      @for (reason of reasons(); track reason.value) {
        <app-row ofOne [checked]="reason.value === form.record().reason" (tapped)="form.change('reason', reason.value)">
          <span>{{ reason.text | translate }}</span>
        </app-row>
      }
    </app-rows>
  </app-form-modal>`,
})
export class CancelVisitModal {
  private readonly steps = inject(VisitStepsService);

  readonly visit = input.required<Visit>();
  /** With `true` once the visit is canceled. */
  readonly close = closeOwnModal<true>();

  protected readonly reasons = standardListChoices('SelectionVisitRejectionReason');
  /**
   * Undefined while the list is empty. The form is readonly in that state, which is why `save` may
   * cast the reason to a number.
   */
  private readonly first = computed(() => this.reasons()[0]?.value);
  protected readonly form = editedCopy({
    values: () => ({ reason: this.first() }),
    // A visit is canceled for a reason or not at all.
    readonly: () => !this.reasons().length,
    save: async ({ reason }) => {
      // Awaited before the modal closes: if canceling fails, `close(true)` is not reached and the
      // caller is not told of a success.
      await this.steps.cancel(this.visit(), reason as number);
      this.close(true);
    },
  });
}
