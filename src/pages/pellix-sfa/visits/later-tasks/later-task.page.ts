import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { PageComponent } from '../../../../shared/ui/page.component';

/** Stands for a task of visits that has no function yet. */
@Component({
  selector: 'app-later-task',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [PageComponent],
  template: `<app-page [titleText]="task()">{{ task() }}</app-page>`,
})
export class LaterTaskPage {
  /** The same in every language. */
  readonly task = input.required<string>();
}
