/*
 * Shows the name of a product, as a button that opens a popover if there is a description and as
 * plain text if there is none. The tap is all the state it has: show stores the event, which opens
 * the popover and tells it where to appear, and hide clears it after the popover has closed.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, input, signal } from '@angular/core';
import { IonPopover } from '@ionic/angular/ion-popover';
import type { Product } from '../../../database/entities/products/product';
import { ProductExternalNameComponent } from '../../../shared/products/product-external-name.component';

/** The name of a product, as its user knows it. A tap shows the description. */
@Component({
  selector: 'app-product-name',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonPopover, ProductExternalNameComponent],
  template: `@if (product().description) {
      <button type="button" [class.wrong]="wrong()" (click)="show($event)">
        <product-external-name-component [product]="product()" />
      </button>
    } @else {
      <span [class.wrong]="wrong()"><product-external-name-component [product]="product()" /></span>
    }
    @if (tap(); as tap) {
      <ion-popover [isOpen]="true" [event]="tap" (didDismiss)="hide()">
        <ng-template>
          <p>{{ product().description }}</p>
        </ng-template>
      </ion-popover>
    }`,
  styles: `
    :host {
      font-weight: 600;
      overflow-wrap: anywhere;
    }
    button {
      min-height: 0;
      padding: 0;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      position: relative;
      text-align: start;
    }
    /* Room for a finger. */
    button::before {
      position: absolute;
      inset: -8px 0 -18px;
      content: '';
    }
    .wrong {
      color: var(--bad);
    }
    /* A starred name has a colour of its own. */
    .wrong > * {
      color: inherit;
    }
    p {
      margin: 0;
      padding: 16px;
      white-space: pre-line;
    }
  `,
})
export class ProductNameComponent {
  /**
   * Just the name is required, so a caller can pass less than a whole product. Without a
   * description the name simply cannot be tapped.
   */
  readonly product = input.required<
    Pick<Product, 'name'> & Partial<Pick<Product, 'native_name' | 'sap_vmsta' | 'description'>>
  >();
  /** Marks what holds an order back. */
  readonly wrong = input(false, { transform: booleanAttribute });

  /**
   * Holds undefined while the popover is closed, and the template then has no ion-popover at all.
   */
  protected readonly tap = signal<Event | undefined>(undefined);

  protected show(tap: Event): void {
    // The row may have a tap of its own.
    tap.stopPropagation();
    // The event itself is kept instead of a flag, because Ionic places the popover next to what
    // was tapped.
    this.tap.set(tap);
  }

  /**
   * Runs on didDismiss, however the popover was closed. Without it the element would stay in the
   * template with isOpen still bound to true, and the next tap would bring no change that opens it
   * again.
   */
  protected hide(): void {
    this.tap.set(undefined);
  }
}
