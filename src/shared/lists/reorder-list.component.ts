import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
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

const keyOf = (row: object): unknown => Reflect.get(row, 'uuid') ?? Reflect.get(row, 'id');

/** Milliseconds within which a move is stored and the rows are read again. */
const SETTLING = 2000;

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
      @for (row of order(); track keyOf(row)) {
        <div class="place">
          @if (!disabled()) {
            <ion-reorder
              role="button"
              tabindex="0"
              [attr.aria-label]="'lists.move' | translate"
              (keydown.arrowup)="step($event, row, -1)"
              (keydown.arrowdown)="step($event, row, 1)"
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
      flex: none;
      place-items: center;
      width: 48px;
      min-height: 48px;
      margin-inline-end: -8px;
      color: var(--muted);
    }
  `,
})
export class ReorderListComponent<Row extends object> {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly view = inject(ChangeDetectorRef);

  readonly rows = input.required<readonly Row[]>();
  readonly disabled = input(false, { transform: booleanAttribute });
  /** The rows in their new order, which is shown at once. */
  readonly reordered = output<Row[]>();

  protected readonly content = contentChild.required<RowDirective<Row>>(RowDirective);
  /** A row that was read again stays the same one here, and keeps the focus. */
  protected readonly keyOf = keyOf;
  protected readonly order = linkedSignal(() => this.inLatestOrder(this.rows()));
  /** The places after the last move, until it is stored. */
  private latest?: Map<unknown, number>;
  private settling?: ReturnType<typeof setTimeout>;

  protected drop({ detail }: CustomEvent<ReorderEndEventDetail>): void {
    // The rows are drawn from their order: the UI kit leaves them where they are.
    detail.complete(false);
    this.move(detail.from, detail.to);
  }

  protected step(event: Event, row: Row, by: number): void {
    event.preventDefault();
    // A key that is held down is faster than the screen.
    const from = this.order().findIndex((other) => keyOf(other) === keyOf(row));
    const to = from + by;
    if (from < 0 || to < 0 || to >= this.order().length) return;
    this.move(from, to);
    // Drawn at once, or the next key would move another row, or none: one that changes its place loses the focus.
    this.view.detectChanges();
    this.host.querySelectorAll<HTMLElement>('ion-reorder')[to]?.focus();
  }

  private move(from: number, to: number): void {
    if (from === to) return;
    const order = [...this.order()];
    order.splice(to, 0, ...order.splice(from, 1));
    this.order.set(order);
    this.latest = new Map(order.map((row, place) => [keyOf(row), place]));
    clearTimeout(this.settling);
    this.settling = setTimeout(() => {
      this.latest = undefined;
      this.order.set([...this.rows()]);
    }, SETTLING);
    this.reordered.emit(order);
  }

  /** Rows that were read before the last move was stored come in the order before it, and must not undo it. */
  private inLatestOrder(rows: readonly Row[]): Row[] {
    const { latest } = this;
    if (latest?.size !== rows.length || !rows.every((row) => latest.has(keyOf(row)))) return [...rows];
    return [...rows].sort((a, b) => latest.get(keyOf(a))! - latest.get(keyOf(b))!);
  }
}
