/*
 * Draws a titled box around projected content, with a header that is either a plain heading or a
 * button. The value of `open` decides both: undefined gives the heading and shows the content,
 * true and false give the button, and only false takes the content out. A click writes the
 * opposite value to the `open` model, which also passes it to a parent that binds it both ways.
 * With an empty title the whole header is left out, and with it whatever was put in the `actions`
 * slot. The styles are not encapsulated, so they reach projected elements too, and each selector
 * starts at `app-card` to keep them from the rest of the page.
 */
import { ChangeDetectionStrategy, Component, input, model, ViewEncapsulation } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { chevronDownOutline } from 'ionicons/icons';

/**
 * A white card with what belongs together. Rows directly in it reach its edges. A tap on the title opens and closes one
 * with `[(open)]`; `count` tells beside the title how much it holds.
 */
@Component({
  selector: 'app-card',
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  imports: [IonIcon, TranslatePipe],
  template: `@if (title()) {
      <header>
        <h2>
          @if (open() === undefined) {
            {{ title() | translate }}
          } @else {
            <button type="button" [attr.aria-expanded]="open()" (click)="open.set(!open())">
              {{ title() | translate }}
              @if (count() !== undefined) {
                <span class="count">{{ count() }}</span>
              }
              <ion-icon [icon]="arrow" aria-hidden="true" />
            </button>
          }
        </h2>
        <ng-content select="[slot=actions]" />
      </header>
    }
    @if (open() !== false) {
      <ng-content />
    }`,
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
        min-width: 0;
        margin: 0;
        overflow-wrap: break-word;
        font-size: 1.0625rem;
        font-weight: 650;
      }
      /* The name of a record can be of any length. */
      > header > h2:not(:has(> button)) {
        display: -webkit-box;
        overflow: hidden;
        -webkit-box-orient: vertical;
        -webkit-line-clamp: 4;
      }
      /* The whole title row opens and closes. */
      > header > h2 > button {
        display: flex;
        align-items: center;
        gap: 8px;
        width: 100%;
        min-height: 44px;
        padding: 0;
        border: 0;
        background: none;
        color: inherit;
        font: inherit;
        text-align: start;

        > ion-icon {
          flex: none;
          margin-inline-start: auto;
          color: var(--muted);
          font-size: 1.25rem;
          transition: transform 0.2s;
        }
        &[aria-expanded='true'] > ion-icon {
          transform: rotate(180deg);
        }
      }
      > header .count {
        min-width: 1.5rem;
        box-sizing: border-box;
        padding: 2px 7px;
        border-radius: 999px;
        background: var(--open-soft);
        color: var(--open);
        font-size: 0.8125rem;
        font-weight: 600;
        line-height: 1.25;
        text-align: center;
      }
      > header:last-child {
        margin: -6px 0 -8px;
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
  /** Without a value the card neither opens nor closes. */
  readonly open = model<boolean>();
  /**
   * Stands inside the title button, so it has no effect while `open` is undefined or the title is
   * empty. The template compares it with undefined, so a count of 0 is still shown.
   */
  readonly count = input<number>();

  /**
   * One icon serves both states: it points down while the card is closed, and the styles turn it
   * by 180 degrees once `aria-expanded` is "true".
   */
  protected readonly arrow = chevronDownOutline;
}
