/*
 * Lays out a page with one card, in which a shelf gets a mark from 1 to 5 between the words for
 * very poor and very good, and a footer with two actions. The marks are written out in the
 * template, and the class holds no state for them: it has no inputs and no methods, and gives the
 * template nothing but icons.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { cameraOutline, checkmarkCircleOutline, informationCircleOutline } from 'ionicons/icons';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { CardComponent } from '../../../../shared/ui/card.component';
import { PageComponent } from '../../../../shared/ui/page.component';

/** The outline of a form that will rate a shelf. Nothing is stored yet. */
@Component({
  selector: 'product-display',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ActionBarComponent, ActionComponent, CardComponent, IonCheckbox, IonIcon, PageComponent, TranslatePipe],
  template: `<app-page title="productDisplay.label">
    <app-card title="productDisplay.sheldDisplay">
      <p>{{ 'productDisplay.rateShelfDisplay' | translate }}</p>
      <div class="rating">
        <span>{{ 'productDisplay.veryPoor' | translate }}</span>
        @for (mark of [1, 2, 3, 4, 5]; track mark) {
          <ion-checkbox labelPlacement="stacked">{{ mark }}</ion-checkbox>
        }
        <span>{{ 'productDisplay.veryGood' | translate }}</span>
        <ion-icon [icon]="icons.camera" aria-hidden="true" />
      </div>
    </app-card>
    <app-action-bar slot="footer">
      <app-action label="productDisplay.information" [icon]="icons.information" />
      <app-action label="productDisplay.completeTask" [icon]="icons.complete" />
    </app-action-bar>
  </app-page>`,
  styles: `
    p {
      margin: 0 0 16px;
    }
    .rating {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 12px 20px;
    }
    ion-icon {
      font-size: 1.5rem;
    }
  `,
})
export class ProductDisplayPage {
  /**
   * A template reaches members of its class, not the imports of the module, so the icons have to
   * pass through a field. The keys name the use on this page: `complete` and `information` belong
   * to the footer, `camera` stands at the end of the row of marks.
   */
  protected readonly icons = {
    camera: cameraOutline,
    complete: checkmarkCircleOutline,
    information: informationCircleOutline,
  };
}
