/*
 * Shows the rows chosen so far and changes them in two ways: `choose` awaits the picker and swaps
 * in its answer, `remove` drops a single row. Both write to the `rows` model, so a two-way bound
 * parent receives the new array. With `readonly` set, the opener becomes plain text and the remove
 * buttons are gone, so neither path can be reached from the template.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, input, model } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addOutline, closeOutline } from 'ionicons/icons';

/**
 * What was chosen in a form, each with a button that removes it, below a row that opens the picker:
 * `<app-chosen-rows label="…" [text]="nameOf" [pick]="pickUsers" [(rows)]="users" />`.
 */
@Component({
  selector: 'app-chosen-rows',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, IonIcon, TranslatePipe],
  template: `@if (readonly()) {
      <div class="opener">{{ label() | translate }}</div>
    } @else {
      <button type="button" class="opener" (click)="choose()">
        {{ label() | translate }}<ion-icon [icon]="addIcon" aria-hidden="true" />
      </button>
    }
    @if (rows().length) {
      <ul>
        @for (row of rows(); track row) {
          <li>
            <span
              >{{ text()(row) }}
              @if (note()?.(row); as note) {
                <small>{{ note }}</small>
              }
            </span>
            @if (!readonly()) {
              <ion-button
                fill="clear"
                [attr.aria-label]="('buttons.remove' | translate) + ' ' + text()(row)"
                (click)="remove(row)"
              >
                <ion-icon slot="icon-only" [icon]="removeIcon" aria-hidden="true" />
              </ion-button>
            }
          </li>
        }
      </ul>
    }`,
  styles: `
    :host {
      display: block;
      grid-column: 1 / -1;
      margin-bottom: 16px;
      overflow: hidden;
      border: 1px solid var(--line);
      border-radius: 10px;
      background: var(--card);
    }
    :host-context(app-fields) {
      margin-bottom: 0;
    }
    .opener {
      display: flex;
      align-items: center;
      justify-content: space-between;
      box-sizing: border-box;
      width: 100%;
      min-height: 48px;
      padding: 8px 14px;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      font-weight: 600;
      text-align: start;
    }
    .opener:active {
      background: var(--pressed);
    }
    .opener:focus-visible {
      outline-offset: -3px;
    }
    .opener ion-icon {
      color: var(--link);
      font-size: 1.5rem;
    }
    ul {
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      display: flex;
      align-items: center;
      min-height: 48px;
      padding-block: 4px;
      padding-inline-start: 14px;
      border-top: 1px solid var(--line);
    }
    span {
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    small {
      display: block;
      color: var(--muted);
      font-size: 0.8125rem;
    }
  `,
})
export class ChosenRowsComponent<Row extends object> {
  /** A translation key. */
  readonly label = input.required<string>();
  /**
   * Its result is shown as it is, without translation, and also ends the spoken label of the
   * remove button, so that the buttons of several rows can be told apart.
   */
  readonly text = input.required<(row: Row) => string>();
  /** A quieter line below. */
  readonly note = input<(row: Row) => string | null | undefined>();
  /** Opens the picker. What it gives takes the place of what was chosen; nothing leaves it. */
  readonly pick = input.required<(chosen: Row[]) => Promise<Row[] | undefined>>();
  readonly readonly = input(false, { transform: booleanAttribute });
  /**
   * Replaced by a new array on each change and not altered in place, since a signal that is set to
   * the same array tells nobody.
   */
  readonly rows = model.required<Row[]>();

  protected readonly addIcon = addOutline;
  protected readonly removeIcon = closeOutline;

  protected async choose(): Promise<void> {
    // Only undefined leaves the rows alone. An empty array is truthy and clears them: with A and B
    // chosen, an answer of B and C leaves B and C, and an empty one leaves nothing.
    const chosen = await this.pick()(this.rows());
    if (chosen) this.rows.set(chosen);
  }

  protected remove(row: Row): void {
    // Compares by identity, not by content: an equal copy of a row would stay, while an object
    // that stands in the list twice would go in both places.
    this.rows.update((rows) => rows.filter((other) => other !== row));
  }
}
