/*
 * Shows the workday form as an ordinary page. Nothing listens to begun here, so the page stays
 * open once the day has begun.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { PageComponent } from '../../../../shared/ui/page.component';
import { WorkdayFormComponent } from './workday-form.component';

@Component({
  selector: 'app-workday-information',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [PageComponent, WorkdayFormComponent],
  template: `<app-page title="workdayInformation.title"><app-workday-form /></app-page>`,
})
export class WorkdayInformationPage {}
