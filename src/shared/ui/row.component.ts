import { NgTemplateOutlet } from '@angular/common';
import { booleanAttribute, ChangeDetectionStrategy, Component, EventEmitter, input, Output } from '@angular/core';
import { RouterLink } from '@angular/router';

/**
 * A row of `app-rows`, each child a column. The whole row taps when it has a `link` or somebody listens to `tapped`.
 * On a phone stay the first child with the name, the child marked `detail` below it, and at the end a badge or the
 * child marked `end`. Buttons of the row itself take `slot="actions"`: they stand beside what taps.
 */
@Component({
  selector: 'app-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [NgTemplateOutlet, RouterLink],
  template: `<ng-template #columns><ng-content /></ng-template>
    @if (link(); as link) {
      <a class="columns" [routerLink]="link"><ng-container [ngTemplateOutlet]="columns" /></a>
    } @else if (tapped.observed && !still()) {
      <button
        class="columns"
        type="button"
        [attr.role]="(checked() ?? null) === null ? null : ofOne() ? 'radio' : 'checkbox'"
        [attr.aria-checked]="checked()"
        [disabled]="disabled()"
        (click)="tapped.emit()"
      >
        <ng-container [ngTemplateOutlet]="columns" />
      </button>
    } @else {
      <div class="columns"><ng-container [ngTemplateOutlet]="columns" /></div>
    }
    <ng-content select="[slot=actions]" />`,
  host: { role: 'listitem' },
})
export class RowComponent {
  readonly link = input<string | unknown[] | null>();
  readonly disabled = input(false, { transform: booleanAttribute });
  /** The row cannot be tapped, although its list listens for taps. */
  readonly still = input(false, { transform: booleanAttribute });
  /** Given, the row can be chosen and shows whether it is. */
  readonly checked = input<boolean | null>();
  /** Only one row of the list can be chosen. */
  readonly ofOne = input(false, { transform: booleanAttribute });
  /** No `output()`, which cannot tell whether anybody listens: only then the row is a button. */
  @Output() readonly tapped = new EventEmitter<void>();
}
