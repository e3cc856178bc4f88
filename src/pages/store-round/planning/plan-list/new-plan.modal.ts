/*
 * Collects name, start and end for a new plan and closes with the saved record. The editor starts
 * from an empty draft of the current user when the modal is initialised; saving hands the plan to
 * close, while dismissing the modal gives nothing back.
 */
import { ChangeDetectionStrategy, Component, inject, type OnInit } from '@angular/core';
import { DateTimeHelper } from '../../../../core/date-time-helper';
import { VisitPlanStatus, type VisitPlan } from '../../../../database/entities/visits/visit-plan';
import { VisitPlanService } from '../../../../services/visits/visit-plan.service';
import { CurrentUser } from '../../../../session/current-user';
import { RecordCardsComponent } from '../../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../../shared/pages/record-editor';
import type { RecordCard } from '../../../../shared/pages/record-field';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { FormModalComponent } from '../../../../shared/ui/form-modal.component';

/** Creates a plan for some days, and gives it back once it is saved. */
@Component({
  selector: 'modal-new-plan',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, RecordCardsComponent],
  template: `<app-form-modal title="visitPlanning.new" [form]="editor" (closed)="close()">
    <app-record-cards [editor]="editor" [cards]="cards" />
  </app-form-modal>`,
})
export class NewPlanModal implements OnInit {
  private readonly me = inject(CurrentUser);
  private readonly today = DateTimeHelper.localSqlDateString();

  readonly close = closeOwnModal<VisitPlan>();

  protected readonly editor = recordEditor({
    service: inject(VisitPlanService),
    alwaysEdited: true,
    required: ['name', 'start_date', 'end_date'],
    // Runs once the record is saved, so the caller never gets a plan that exists only in the form.
    saved: (plan) => this.close(plan),
  });
  protected readonly cards: RecordCard<VisitPlan>[] = [
    {
      fields: [
        { label: 'visitPlanning.message.dialog.addPlan.planName', name: 'name', wide: true },
        {
          label: 'visitPlanning.startDate',
          name: 'start_date',
          kind: 'day',
          // No start lies before today, and none after a chosen end.
          between: ({ end_date }) => ({ min: this.today, max: end_date }),
        },
        {
          label: 'visitPlanning.endDate',
          name: 'end_date',
          kind: 'day',
          // Before a start is chosen, today is the minimum. With a start of 2024-05-20 the end can
          // be 05-20 at the earliest, which is a plan of one day.
          between: ({ start_date }) => ({ min: start_date || this.today }),
        },
      ],
    },
  ];

  ngOnInit(): void {
    // OpenPlan lets only a draft be edited, and only by its owner, so both are set from the
    // beginning.
    this.editor.create({ owner_id: this.me.user()?.id, approval_status_id: VisitPlanStatus.DRAFT });
  }
}
