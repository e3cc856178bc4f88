import { ChangeDetectionStrategy, Component } from '@angular/core';

/** The grid in which the photos of a record stand: `<app-photos>@for (…) { <app-photo [photo]="photo" /> }</app-photos>`. */
@Component({
  selector: 'app-photos',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `<ng-content />`,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(100%, 260px), 1fr));
      gap: 16px;
    }
  `,
})
export class PhotosComponent {}
