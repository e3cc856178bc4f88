import { ChangeDetectionStrategy, Component, input, ViewEncapsulation } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** A white card with what belongs together. Rows directly in it reach its edges. */
@Component({
  selector: 'app-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  imports: [TranslatePipe],
  template: `@if (title()) {
      <header>
        <h2>{{ title() | translate }}</h2>
        <ng-content select="[slot=actions]" />
      </header>
    }
    <ng-content />`,
  styles: `
    app-card {
      --inset: 20px;
      display: block;
      margin-bottom: 16px;
      padding: 14px var(--inset) 16px;
      border-radius: var(--radius);
      background: var(--card);
      box-shadow: var(--shadow);

      > header {
        display: flex;
        align-items: center;
        gap: 8px;
        min-height: 36px;
        margin-bottom: 6px;
      }
      > header > h2 {
        flex: 1;
        margin: 0;
        font-size: 1.0625rem;
        font-weight: 650;
      }
      /* The text of the button ends where the content of the card ends. */
      > header > .button-clear {
        margin-inline-end: -14px;
      }
    }
    @media (max-width: 767px) {
      app-card {
        --inset: 16px;
      }
    }
  `,
  host: { '[attr.title]': 'null' },
})
export class CardComponent {
  /** A translation key or a text. */
  readonly title = input('');
}
