/*
 * Offers the pre-treatments of a building part and passes each tap on to the `ChosenPreTreatments`
 * it was given, which does the storing. The list is the catalogue without what is already chosen,
 * and the footer shows the chosen rows, both computed from the same `rows`. Thus choosing moves an
 * entry to the footer and removing brings it back, without a selection being kept here. Closing
 * returns nothing, because every change has been handed over by then.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { closeOutline, createOutline } from 'ionicons/icons';
import { UtilityService } from '../../../core/utility.service';
import type { PreTreatment } from '../../../database/entities/specifications/pre-treatment';
import type { SpecificationBuildingPart } from '../../../database/entities/specifications/specification-building-part';
import type { SpecificationSurfacePreTreatment } from '../../../database/entities/specifications/specification-surface-pre-treatment';
import { PreTreatmentService } from '../../../services/specifications/pre-treatment.service';
import { UserPreTreatmentService } from '../../../services/specifications/user-pre-treatment.service';
import { liveRead } from '../../../shared/lists/live-read';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { PickerService } from '../../../shared/pickers/picker.service';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { RowComponent } from '../../../shared/ui/row.component';
import { RowsComponent } from '../../../shared/ui/rows.component';
import { singleAction } from '../../../shared/ui/single-action';
import { codedName } from '../coded-name';
import { RichTextModal } from '../rich-text/rich-text.modal';
import { CatalogueModalComponent } from './catalogue-modal.component';
import type { ChosenPreTreatments } from './chosen-pre-treatments';
import { PreTreatmentTextsModal } from './pre-treatment-texts.modal';

/**
 * Used in two ways: as the key of the question itself and, with `.message` appended, as the key of
 * its text.
 */
const QUESTION = 'preTreatments.message.dialog.deletePreTreatment';

/** Lets the user choose the pre-treatments of a surface. What is chosen stands at the bottom. */
@Component({
  selector: 'modal-pre-treatment-picker',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CatalogueModalComponent, IonButton, IonIcon, RowComponent, RowsComponent, TranslatePipe],
  template: `<app-catalogue-modal
    informs
    title="preTreatments.available"
    closeText="buttons.done"
    noFavourites="preTreatments.message.info.noFavoritePreTreatment"
    [noItems]="
      offer.value()?.length ? 'preTreatments.message.info.allChosen' : 'preTreatments.message.info.noneForPart'
    "
    [heading]="buildingPart().building_part_name"
    [items]="offered()"
    [state]="offer.state()"
    [searchColumns]="['name', 'code']"
    [bookmarks]="bookmarks"
    (chosen)="choose($event)"
    (informed)="show($event)"
    (retry)="offer.reload()"
    (closed)="close()"
  >
    @if (chosen().rows().length) {
      <div slot="footer">
        <header>
          <h2>{{ 'preTreatments.selected' | translate }}</h2>
          <ion-button fill="clear" size="small" (click)="editAll()">
            <ion-icon slot="start" aria-hidden="true" [icon]="icons.edit" />{{ 'buttons.edit' | translate }}
          </ion-button>
        </header>
        <app-rows>
          @for (row of chosen().rows(); track row.uuid) {
            <app-row>
              <span>
                <strong>{{ row.name }}</strong>
                <small>{{ row.pre_treatment_code }}</small>
              </span>
              <ion-button
                slot="actions"
                fill="clear"
                [attr.aria-label]="('buttons.remove' | translate) + ' ' + row.name"
                (click)="remove.start(row)"
              >
                <ion-icon slot="icon-only" aria-hidden="true" [icon]="icons.remove" />
              </ion-button>
            </app-row>
          }
        </app-rows>
      </div>
    }
  </app-catalogue-modal>`,
  styles: `
    [slot='footer'] {
      max-height: 30vh;
      overflow-y: auto;
    }
    header {
      display: flex;
      align-items: center;
      justify-content: space-between;
      min-height: 44px;
    }
    h2 {
      margin: 0;
      font-size: 1.0625rem;
      font-weight: 650;
    }
    app-rows {
      --inset: 0;
      box-shadow: none;
    }
  `,
})
export class PreTreatmentPickerModal {
  private readonly catalogue = inject(PreTreatmentService);
  private readonly confirm = inject(ConfirmService);
  private readonly pickers = inject(PickerService);
  private readonly texts = inject(TranslateService);
  private readonly utility = inject(UtilityService);

  readonly buildingPart = input.required<SpecificationBuildingPart>();
  /**
   * The object itself is shared, not a copy: what is chosen or removed here shows at once wherever
   * else its rows are read.
   */
  readonly chosen = input.required<ChosenPreTreatments>();
  readonly close = closeOwnModal();

  protected readonly icons = { edit: createOutline, remove: closeOutline };
  protected readonly bookmarks = inject(UserPreTreatmentService);
  /**
   * The function is what reads the required input, which has no value yet while the fields are
   * initialised.
   */
  protected readonly offer = liveRead({
    read: () => this.catalogue.getPreTreatments(this.buildingPart().building_part_id!),
  });
  /**
   * With 1, 2 and 3 in the catalogue and a row whose `pre_treatment_id` is 2, entries 1 and 3 are
   * offered. If all are chosen this is empty while the catalogue is not, by which the template
   * tells "all chosen" from "none for this part".
   */
  protected readonly offered = computed(() => {
    // Compared by the id of the catalogue entry, since the `uuid` of a row identifies the link to
    // the surface and not the pre-treatment.
    const chosen = new Set(this.chosen().rows().map((row) => row.pre_treatment_id)); // prettier-ignore
    return (this.offer.value() ?? []).filter(({ id }) => !chosen.has(id));
  });

  /**
   * Removing waits for the user's yes, because a stored row is deleted at once and not only when
   * the surface is saved; one that is still new is merely dropped from the list.
   */
  protected readonly remove = singleAction(async (row: SpecificationSurfacePreTreatment) => {
    // The name stands apart from the translated text so that it can be shown in bold, after an
    // empty line.
    const message = [`${this.texts.instant(`${QUESTION}.message`)}\n\n`, { bold: row.name ?? '' }];
    if (await this.confirm.askFor(QUESTION, { destructive: true, message })) await this.chosen().remove(row);
  }, 'unselect-pre-treatment');

  /**
   * The template does not wait for the promise, so a failure has to be caught here or it would go
   * unhandled. Quick taps need no guard: `ChosenPreTreatments` takes them one after the other and
   * ignores one that is already chosen.
   */
  protected choose(preTreatment: PreTreatment): void {
    this.chosen()
      .choose(preTreatment)
      .catch((error) => this.utility.handleError(error, 'select-pre-treatment'));
  }

  /**
   * Only informs: the text opens in a modal of its own, and the choice stays as it is.
   */
  protected show({ code, name, description: text }: PreTreatment): void {
    void this.pickers.open(RichTextModal, { title: 'preTreatments.detail', name: codedName(code, name), text });
  }

  /**
   * The modal gets the rows as they are at this moment and saves them itself through `chosen`. It
   * answers true only after saving, so closing it in any other way shows no message.
   */
  protected async editAll(): Promise<void> {
    const chosen = this.chosen();
    if (await this.pickers.open(PreTreatmentTextsModal, { chosen, rows: chosen.rows() })) {
      this.utility.presentI18nToast({ key: 'preTreatments.message.info.saveSucceed', color: 'success' });
    }
  }
}
