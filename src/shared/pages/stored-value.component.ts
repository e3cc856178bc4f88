import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/**
 * Stands below a field whose stored value has changed since the user began to edit it: shows that value, with a button
 * that takes it.
 */
@Component({
  selector: 'app-stored-value',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `<span>
      {{ 'records.stored' | translate }}: <strong>{{ text() || '–' }}</strong>
    </span>
    @if (!untakable()) {
      <button type="button" class="link" (click)="taken.emit()">{{ 'records.takeStored' | translate }}</button>
    }`,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 0 16px;
      margin-top: 8px;
      font-size: 0.84375rem;
      line-height: 1.35;
      white-space: pre-line;
    }
    strong {
      font-weight: 650;
    }
    button {
      min-height: 24px;
      padding: 0;
      border: 0;
      background: none;
      color: var(--link);
      font: inherit;
      font-weight: 600;
    }
    @media (pointer: coarse) {
      :host {
        margin-top: 17px;
      }
      button {
        min-height: 44px;
      }
    }
  `,
  host: { role: 'status' },
})
export class StoredValueComponent {
  readonly text = input<string | null>();
  /** The value cannot be taken alone, since others belong to it: the user has to choose anew. */
  readonly untakable = input(false, { transform: booleanAttribute });
  readonly taken = output();
}
