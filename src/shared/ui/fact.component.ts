import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** A line "label: value", such as the address of a store in a list. An empty value says that there is none. */
@Component({
  selector: 'app-fact',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `<span>{{ label() | translate }}:</span> {{ value() || (empty() | translate) }}`,
  styles: `
    :host {
      display: block;
      color: var(--minor);
      font-size: 0.875rem;
      line-height: 1.45;
      overflow-wrap: anywhere;
    }
    span {
      color: var(--muted);
    }
  `,
})
export class FactComponent {
  /** A translation key. */
  readonly label = input.required<string>();
  /** As it stands; 0 counts as empty. */
  readonly value = input<string | number | null>();
  /** What an empty value says, by translation key. */
  readonly empty = input('common.na');
}
