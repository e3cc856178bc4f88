/*
 * Shows what a `StorePosition` knows and passes a click on to its `moveStoreHere`; it keeps no
 * state of its own. The texts fall into two independent groups, one about the store's address and
 * one about the user's position, so a message of each can stand together. Within a group the first
 * match wins: a missing address hides the missing location, and a lost position hides the
 * distance. An unknown distance is an empty string, which counts as false and shows nothing.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { HasPermissionDirective } from '../../session/has-permission.directive';
import { Permission } from '../../session/permission';
import type { StorePosition } from './store-position';

/** How far the user is from the store, what is missing to know it, and for some users the button that moves the store. */
@Component({
  selector: 'app-store-position',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [HasPermissionDirective, IonButton, TranslatePipe],
  template: `@let position = this.position();
    <div>
      @if (!position.store()?.address_uuid) {
        <p>{{ 'visitExecution.checkIn.messages.noMainAddress' | translate }}</p>
      } @else if (!position.store()?.has_valid_location) {
        <p>{{ 'visitExecution.checkIn.messages.noLocationKnown' | translate }}</p>
      }
      @if (position.isLost()) {
        <p>{{ 'visitExecution.checkIn.messages.failedLocation' | translate }}</p>
      } @else if (position.distanceInWords(); as value) {
        <p>{{ 'visitExecution.checkIn.messages.currentDistance' | translate: { value } }}</p>
      }
      <ng-content />
    </div>
    <ion-button
      *hasPermission="MAY_MOVE"
      size="small"
      fill="outline"
      [disabled]="position.isMoving()"
      (click)="position.moveStoreHere()"
    >
      {{ 'visitExecution.checkIn.buttons.updateLocation' | translate }}
    </ion-button>`,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: 8px 16px;
    }
    div {
      flex: 1 1 16rem;
    }
    p {
      margin: 0;
      line-height: 1.5;
    }
  `,
})
export class StorePositionComponent {
  /** Made by `storePosition` in a field of the screen. */
  readonly position = input.required<StorePosition>();

  /**
   * The two address columns that `moveStoreHere` writes, so the button depends on the rights to
   * exactly these fields.
   */
  protected readonly MAY_MOVE = [Permission.UPDATE_ADDRESSES_FIELD_CN_LAT, Permission.UPDATE_ADDRESSES_FIELD_CN_LON];
}
