import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { TranslatePipe } from '@ngx-translate/core';
import { CardComponent } from '../../../../shared/ui/card.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { CHECK_LISTS, type CheckList } from './check-lists';

/** One check list. It only guides the talk in the store: what is ticked and typed is gone with the screen. */
@Component({
  selector: 'app-check-list',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CardComponent, IonRadio, IonRadioGroup, IonTextarea, PageComponent, TranslatePipe],
  template: `<app-page [titleText]="list()?.title ?? ''">
    @for (question of list()?.questions; track question.name) {
      <app-card [title]="question.name">
        <ion-radio-group [value]="question.answer" [attr.aria-label]="question.name">
          <ion-radio justify="start" labelPlacement="end" [value]="true">{{ 'common.yes' | translate }}</ion-radio>
          <ion-radio justify="start" labelPlacement="end" [value]="false">{{ 'common.no' | translate }}</ion-radio>
        </ion-radio-group>
      </app-card>
    }
    <app-card title="Remarks">
      <ion-textarea autocapitalize="sentences" aria-label="Remarks" placeholder="Remark" [rows]="3" />
    </app-card>
    <app-card title="Comments">
      <ion-textarea autocapitalize="sentences" aria-label="Comments" placeholder="Comments" [rows]="3" />
    </app-card>
  </app-page>`,
  styles: `
    ion-radio {
      display: block;
      padding: 12px 0;
    }
  `,
})
export class CheckListPage {
  /** Number of the list. */
  readonly type = input<string>();

  protected readonly list = computed<CheckList | undefined>(() => CHECK_LISTS[Number(this.type()) - 1]);
}
