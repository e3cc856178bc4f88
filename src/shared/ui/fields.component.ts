import { ChangeDetectionStrategy, Component } from '@angular/core';

/** The grid in which the fields of a record stand: three in a row on a tablet, two on a phone; fewer in a modal. */
@Component({
  selector: 'app-fields',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `<ng-content />`,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(3, minmax(0, 1fr));
      gap: 12px 28px;
    }
    @media (max-width: 767px) {
      :host {
        grid-template-columns: repeat(2, minmax(0, 1fr));
        column-gap: 24px;
      }
    }
    @media (pointer: coarse) {
      :host {
        row-gap: 20px;
        padding-bottom: 8px;
      }
    }
    :host-context(ion-modal) {
      grid-template-columns: repeat(2, minmax(0, 1fr));
    }
    @media (max-width: 767px) {
      :host-context(ion-modal) {
        grid-template-columns: minmax(0, 1fr);
      }
    }
  `,
})
export class FieldsComponent {}
