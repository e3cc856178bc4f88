/*
 * Shows one photo of a specification and offers a button to replace it as long as the part it
 * belongs to is not locked. Specification and type together identify the photo, both for reading
 * it and for replacing it. A tap on the button lets the user pick a picture, asks whether the
 * change is allowed, swaps the photo and sends the changed attachment rows. Each of these steps
 * can end the action early, and nothing is sent then.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { cameraOutline, imageOutline } from 'ionicons/icons';
import { PictureService } from '../../../core/picture.service';
import type { SpecificationAttachmentType } from '../../../database/entities/system/attachment';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { liveRead } from '../../../shared/lists/live-read';
import { photoAction } from '../../../shared/pictures/photo-action';
import { PhotoComponent } from '../../../shared/pictures/photo.component';
import { PhotosService } from '../../../shared/pictures/photos.service';
import { OpenSpecification } from '../open-specification';
import type { Lockable } from '../specification-lock';

/** The one picture of its type that a specification has: the building or the customer's logo. */
@Component({
  selector: 'app-specification-picture',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonIcon, PhotoComponent, TranslatePipe],
  template: `<app-photo [alt]="label()" [icon]="icon()" [photo]="picture.value()" />
    @if (!isLocked()) {
      <button type="button" [disabled]="replace.running()" (click)="replace.start()">
        <ion-icon [icon]="camera" aria-hidden="true" />
        <span class="spoken">{{ label() | translate }}:</span>{{ 'buttons.tapToEdit' | translate }}
      </button>
    }`,
  styles: `
    :host {
      display: block;
      overflow: hidden;
      border-radius: 10px;
      background: var(--open-soft);
    }
    app-photo {
      margin-bottom: -8px;
    }
    button {
      display: flex;
      align-items: center;
      justify-content: center;
      gap: 8px;
      width: 100%;
      min-height: 44px;
      border: 0;
      border-top: 1px solid var(--line);
      background: none;
      color: var(--link);
      font: inherit;
      font-size: 0.875rem;
      font-weight: 600;
    }
    button:active {
      background: var(--pressed);
    }
    button:focus-visible {
      outline-offset: -3px;
    }
    ion-icon {
      font-size: 1.25rem;
    }
  `,
})
export class SpecificationPictureComponent {
  private readonly open = inject(OpenSpecification);
  private readonly photos = inject(PhotosService);
  private readonly pictures = inject(PictureService);
  private readonly savedRecords = inject(SavedRecordsService);

  /**
   * The uuid, not the numeric id: `owner()` passes it on as `related_model_uuid`.
   */
  readonly specification = input.required<string>();
  readonly type = input.required<SpecificationAttachmentType>();
  /** What it shows, by translation key. */
  readonly label = input.required<string>();
  /** Stands there while there is none. */
  readonly icon = input(imageOutline);
  /** Without it the picture can always be replaced. */
  readonly lockedWith = input<Lockable>();

  protected readonly camera = cameraOutline;
  /**
   * Without a part there is nothing to ask, so the result is false and the button stays.
   */
  protected readonly isLocked = computed(() => {
    const part = this.lockedWith();
    return !!part && this.open.isLocked(part);
  });
  protected readonly picture = liveRead({
    // The list may be empty; the value is then undefined and the photo component gets the icon
    // alone.
    read: async () => (await this.photos.of(this.owner()))[0],
    tables: ['attachments'],
  });

  /**
   * The steps depend on their order: pick, ask, look up the old photo, replace, send. The template
   * disables the button while this runs, so a second tap cannot start a second replacement.
   */
  protected readonly replace = photoAction(async () => {
    // Taken before the first await, so the new picture goes to the specification for which the
    // button was tapped, even if the inputs change while the user is picking.
    const owner = this.owner();
    const [address] = await this.pictures.addPictures(1);
    const part = this.lockedWith();
    // Asked after the picking, so a user who picks nothing leaves the specification as it was.
    // With a part, the part decides; without one, the request has to be taken back first. A
    // refusal ends here, before any photo is touched.
    if (!address || !(await (part ? this.open.mayChangePart(part) : this.open.takeRequestBack()))) return;
    // Read anew instead of taken from `picture`, as time has passed since the tap. It is undefined
    // for the first picture of this type.
    const [old] = await this.photos.of(owner);
    const photo = await this.photos.replace(old, address, owner);
    if (!photo) return;
    // One that never left the device is gone without a trace.
    const changed = old?.synced_at ? [old, photo] : [photo];
    // An old photo with a `synced_at` gives two rows, the old and the new one; a first picture
    // gives one.
    const rows = changed.map(({ uuid }) => ({ table: 'attachments', uuid }));
    await this.savedRecords.send(rows, 'at once');
  }, 'edit-specification-photo');

  /**
   * The display and the replacement share this pair, so the photo that is replaced is looked up in
   * the same way as the one shown.
   */
  private owner() {
    return { related_model_uuid: this.specification(), type_id: this.type() };
  }
}
