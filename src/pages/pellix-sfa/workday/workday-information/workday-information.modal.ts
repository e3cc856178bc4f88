/*
 * Puts the workday form into a modal frame and closes the modal as soon as the form emits begun.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { ModalFrameComponent } from '../../../../shared/ui/modal-frame.component';
import { WorkdayFormComponent } from './workday-form.component';

/** Stands before everything else until the day of its user has begun. */
@Component({
  selector: 'app-workday-information-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ModalFrameComponent, WorkdayFormComponent],
  template: `<app-modal title="workdayInformation.title" closeText="">
    <app-workday-form (begun)="close()" />
  </app-modal>`,
})
export class WorkdayInformationModal {
  /**
   * Typed void: the modal hands no result to its opener, which learns only that it has closed.
   */
  protected readonly close = closeOwnModal<void>();
}
