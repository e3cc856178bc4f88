import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  contentChild,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
} from '@angular/core';
import { IonReorder } from '@ionic/angular/ion-reorder';
import { IonReorderGroup } from '@ionic/angular/ion-reorder-group';
import type { ReorderEndEventDetail } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import { RowsComponent } from '../ui/rows.component';
import { RowDirective } from './row.directive';

/**
 * Rows that the user puts in order, by their handles or with the arrow keys. The content is one row:
 * `<app-reorder-list [rows]="visits()" (reordered)="store($event)"><app-row *appRow="let visit of visits()">…`.
 */
@Component({
  selector: 'app-reorder-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonReorder, IonReorderGroup, NgTemplateOutlet, RowsComponent, TranslatePipe],
  template: `<app-rows>
    <ion-reorder-group [disabled]="disabled()" (ionReorderEnd)="drop($event)">
      @for (row of order(); track row; let place = $index) {
        <div class="place">
          @if (!disabled()) {
            <ion-reorder
              role="button"
              tabindex="0"
              [attr.aria-label]="'lists.move' | translate"
              (keydown.arrowup)="step($event, place, -1)"
              (keydown.arrowdown)="step($event, place, 1)"
            />
          }
          <ng-container [ngTemplateOutlet]="content().template" [ngTemplateOutletContext]="{ $implicit: row }" />
        </div>
      }
    </ion-reorder-group>
  </app-rows>`,
  styles: `
    :host {
      display: block;
    }
    .place {
      display: flex;
      align-items: center;
      background: var(--card);
    }
    .place + .place {
      border-top: 1px solid var(--line);
    }
    ion-reorder {
      display: grid;
      place-items: center;
      width: 48px;
      min-height: 48px;
      margin-inline-end: -12px;
      color: var(--muted);
    }
  `,
})
export class ReorderListComponent<Row extends object> {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly rows = input.required<readonly Row[]>();
  readonly disabled = input(false, { transform: booleanAttribute });
  /** The rows in their new order, which is shown at once. */
  readonly reordered = output<Row[]>();

  protected readonly content = contentChild.required<RowDirective<Row>>(RowDirective);
  protected readonly order = linkedSignal(() => [...this.rows()]);

  protected drop({ detail }: CustomEvent<ReorderEndEventDetail>): void {
    // The rows are drawn from their order: the UI kit leaves them where they are.
    detail.complete(false);
    this.move(detail.from, detail.to);
  }

  protected step(event: Event, from: number, by: number): void {
    event.preventDefault();
    const to = from + by;
    if (to < 0 || to >= this.order().length) return;
    this.move(from, to);
    // A row that changes its place in the document loses the focus.
    requestAnimationFrame(() => this.host.querySelectorAll<HTMLElement>('ion-reorder')[to]?.focus());
  }

  private move(from: number, to: number): void {
    if (from === to) return;
    const order = [...this.order()];
    order.splice(to, 0, ...order.splice(from, 1));
    this.order.set(order);
    this.reordered.emit(order);
  }
}
