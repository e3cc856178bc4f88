/*
 * Shows the photo of a cluster and lets the user take a new one or delete it. A taken picture
 * first lives in the edited copy `form` and is shown in place of the stored photo; saving hands it
 * to the photos service, sends the attachment rows that still need sync and closes the modal.
 * Deleting has two meanings, depending on whether an unsaved picture is there. Taking and deleting
 * run through one shared action, so neither starts from its button while the other is under way.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { cameraOutline, trashOutline } from 'ionicons/icons';
import { PictureService } from '../../../../core/picture.service';
import { AttachmentType } from '../../../../database/entities/system/attachment';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { AccountProductClusterAttachmentService } from '../../../../services/accounts/account-product-cluster-attachment.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { editedCopy } from '../../../../shared/pages/edited-copy';
import { closeOwnModal } from '../../../../shared/pickers/own-modal';
import { PhotoComponent } from '../../../../shared/pictures/photo.component';
import { PhotosService } from '../../../../shared/pictures/photos.service';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { FormModalComponent } from '../../../../shared/ui/form-modal.component';
import { singleAction } from '../../../../shared/ui/single-action';

/** The photo of one product cluster in the store. A new one takes the place of the old one when it is saved. */
@Component({
  selector: 'modal-cluster-photo',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormModalComponent, IonButton, IonIcon, PhotoComponent, TranslatePipe],
  template: `<app-form-modal [title]="name()" [form]="form" (closed)="close()">
    @if (shown(); as photo) {
      <app-photo [photo]="photo" [alt]="name()" />
    } @else if (photos.state() === 'empty') {
      <p>{{ 'availabilityCheck.hasNoPicture' | translate }}</p>
    }
    <div slot="footer" class="actions">
      <ion-button
        fill="clear"
        color="critical"
        [disabled]="!shown() || acting.running()"
        (click)="acting.start(remove)"
      >
        <ion-icon slot="start" [icon]="icons.trashOutline" aria-hidden="true" />{{ 'common.delete' | translate }}
      </ion-button>
      <ion-button [disabled]="acting.running()" (click)="acting.start(take)">
        <ion-icon slot="start" [icon]="icons.cameraOutline" aria-hidden="true" />
        {{ 'availabilityCheck.takePicture' | translate }}
      </ion-button>
    </div>
  </app-form-modal>`,
  styles: `
    app-photo {
      --photo-height: min(60vh, 640px);
    }
    p {
      margin: 48px 0;
      color: var(--muted);
      text-align: center;
    }
    .actions {
      display: flex;
      justify-content: space-between;
      gap: 8px;
    }
  `,
  host: { '[attr.name]': 'null' },
})
export class ClusterPhotoModal {
  private readonly attachments = inject(AccountProductClusterAttachmentService);
  private readonly confirm = inject(ConfirmService);
  private readonly pictures = inject(PictureService);
  private readonly photosService = inject(PhotosService);
  private readonly savedRecords = inject(SavedRecordsService);

  /** Of the row that says whether the store has the cluster. */
  readonly clusterUuid = input.required<string>();
  readonly name = input.required<string>();
  readonly close = closeOwnModal<void>();

  /**
   * What the photos hang on: the same pair is used to read them and to store a replacement, so a
   * saved picture is found again by the next read.
   */
  private readonly owner = computed(() => ({
    related_model_uuid: this.clusterUuid(),
    type_id: AttachmentType.ACCOUNT_PRODUCT_CLUSTER,
  }));
  protected readonly icons = { cameraOutline, trashOutline };
  protected readonly photos = liveRead({ read: () => this.photosService.of(this.owner()), tables: ['attachments'] });
  private readonly stored = computed(() => this.photos.value()?.[0]);
  /**
   * A picture just taken goes before the stored one. The delete button depends on this too, so it
   * also works for a picture that was never saved.
   */
  protected readonly shown = computed(() => this.form.record().taken || this.stored());

  protected readonly form = editedCopy({
    /** The address of a picture that is not saved yet. */
    values: () => ({ taken: '' }),
    save: async ({ taken }) => {
      // A replacement that did not succeed ends here, with the modal still open and the taken
      // picture still in the form. Without a new picture both steps are skipped and the modal just
      // closes.
      if (taken && !(await this.photosService.replace(this.stored(), taken, this.owner()))) return;
      if (taken) await this.send();
      this.close();
    },
  });

  /**
   * Takes the action as a value, which is why `take` and `remove` are arrow functions in fields:
   * as plain methods they would lose `this` when called as `action()`.
   */
  protected readonly acting = singleAction((action: () => Promise<unknown>) => action(), 'availability-check');
  protected readonly take = async () => {
    // The first picture is used, and if there is none the form stays as it was.
    const [taken] = await this.pictures.takePicture();
    if (taken) this.form.change('taken', taken);
  };
  protected readonly remove = async () => {
    // With an unsaved picture, deleting just cancels the edit. The stored photo is not touched, so
    // no confirmation is asked for.
    if (this.form.isChanged()) return this.form.cancel();
    if (!(await this.confirm.askFor('availabilityCheck.message.dialog.deletePicture', { destructive: true }))) return;
    await this.photosService.remove(this.stored());
    await this.send();
    // Comes after the deletion has been stored and handed over, so the list is read without the
    // old photo.
    await this.photos.reload();
  };

  /** The deletion of the old photo leaves before the new one. */
  private async send(): Promise<void> {
    // The rules say nothing about deleted rows, because a deletion has to be sent as well. Sorting
    // by creation puts the replaced photo before its successor.
    const rows = await this.attachments.findLocalWhereP({
      condition: 'AND',
      rules: [{ property: 'related_model_uuid', operator: '=', value: this.clusterUuid() }],
      orderBy: { sort: 'created_at' },
    });
    // `needsSync()` is a method of the row and not a column, so it is asked after the query.
    // Filtering keeps the order of creation.
    const unsent = rows.filter((row) => row.needsSync()).map(({ uuid }) => ({ table: 'attachments', uuid }));
    await this.savedRecords.send(unsent, 'at once');
  }
}
