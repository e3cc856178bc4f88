/*
 * Lists the photos of one surface and lets the user add, move, remove or open them for editing.
 * The first three run as actions that hand the change to SurfacePhotoChanges, which stores it, and
 * then reload the list. They share one section key, and isBusy is true while one of them runs.
 * Adding and removing first ask whether the content may be changed, whereas moving takes the
 * request back instead.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { arrowBackOutline, arrowForwardOutline, cameraOutline, createOutline, trashOutline } from 'ionicons/icons';
import { PictureService } from '../../../core/picture.service';
import { UtilityService } from '../../../core/utility.service';
import type { Attachment } from '../../../database/entities/system/attachment';
import {
  captionOf,
  SpecificationSurfacePhotoService,
} from '../../../services/specifications/specification-surface-photo.service';
import { SpecificationSurfaceService } from '../../../services/specifications/specification-surface.service';
import { emptyText } from '../../../shared/lists/empty-text';
import { liveRead } from '../../../shared/lists/live-read';
import { photoAction } from '../../../shared/pictures/photo-action';
import { PhotoComponent } from '../../../shared/pictures/photo.component';
import { PhotosComponent } from '../../../shared/pictures/photos.component';
import { CardComponent } from '../../../shared/ui/card.component';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { ListStateComponent } from '../../../shared/ui/list-state.component';
import { PageComponent } from '../../../shared/ui/page.component';
import { singleAction } from '../../../shared/ui/single-action';
import { OpenSpecification } from '../open-specification';
import { SurfacePhotoChanges } from './surface-photo-changes.service';

const SECTION = 'surface-photos';
/**
 * Serves as the key of the whole question and as the prefix of its message text, which remove
 * reads separately.
 */
const QUESTION = 'surfaces.message.dialog.deleteSurfacePhoto';

/** The photos of one surface. Their order may still be changed when the office has the specification. */
@Component({
  selector: 'page-surface-photos',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    IonButton,
    IonIcon,
    ListStateComponent,
    PageComponent,
    PhotoComponent,
    PhotosComponent,
    TranslatePipe,
  ],
  templateUrl: './surface-photos.page.html',
  styleUrl: './surface-photos.page.scss',
})
export class SurfacePhotosPage {
  private readonly changes = inject(SurfacePhotoChanges);
  private readonly confirm = inject(ConfirmService);
  private readonly open = inject(OpenSpecification);
  private readonly pictures = inject(PictureService);
  private readonly router = inject(Router);
  private readonly service = inject(SpecificationSurfacePhotoService);
  private readonly surfaces = inject(SpecificationSurfaceService);
  private readonly texts = inject(TranslateService);
  private readonly utility = inject(UtilityService);

  readonly surfaceUuid = input.required<string>();

  protected readonly icons = { arrowBackOutline, arrowForwardOutline, cameraOutline, createOutline, trashOutline };
  /**
   * A template reaches only members of its class, so the imported function is repeated here.
   */
  protected readonly captionOf = captionOf;
  protected readonly emptyText = emptyText(() => 'surfaces.message.info.noPhotosAvailable');
  protected readonly isLocked = this.open.isContentLocked;
  protected readonly surface = liveRead({ read: () => this.surfaces.findOneLocalP({ uuid: this.surfaceUuid() }) });
  protected readonly photos = liveRead({
    read: () => this.service.getSpecificationSurfacePhotos(this.surfaceUuid()),
    tables: ['attachments'],
  });
  /**
   * The actions are declared further down. That works because a computed runs when it is read, not
   * when it is created.
   */
  protected readonly isBusy = computed(() => this.add.running() || this.move.running() || this.remove.running());

  protected readonly add = photoAction(async () => {
    // The pictures come first, so a user who picks none is not asked about changing the content.
    const addresses = await this.pictures.addPictures();
    if (!addresses.length || !(await this.open.mayChangeContent())) return;
    await this.changes.add(this.surfaceUuid(), addresses);
    // Awaited inside the action, so it counts as running until the list holds the new photos.
    await this.photos.reload();
  }, SECTION);

  /**
   * A step of -1 moves the photo towards the front and 1 towards the end. At either end the change
   * service finds no neighbour and stores nothing.
   */
  protected readonly move = singleAction(async (photo: Attachment, by: -1 | 1) => {
    await this.open.takeRequestBack();
    await this.changes.move(photo, by);
    await this.photos.reload();
  }, SECTION);

  /**
   * Three steps in this order: the user confirms, the specification allows the change, the photo
   * is deleted. Stopping at either of the first two leaves the photo and shows no success message.
   */
  protected readonly remove = singleAction(async (photo: Attachment) => {
    const caption = captionOf(photo) || this.texts.instant('surfaces.message.info.noCaptionAvailable');
    // The caption is set in bold beneath the question so that the user sees which photo is meant;
    // an empty one is replaced by a text saying so.
    const message = [`${this.texts.instant(`${QUESTION}.message`)}\n\n`, { bold: caption }];
    if (!(await this.confirm.askFor(QUESTION, { destructive: true, message }))) return;
    if (!(await this.open.mayChangeContent())) return;
    await this.changes.remove(photo);
    await this.photos.reload();
    this.utility.presentI18nToast({ key: 'surfaces.message.info.photoDeletedSucceed', color: 'success' });
  }, SECTION);

  /**
   * Leads to /specifications/detail/<specification>/surfaces/<surface>/photos/<photo>/edit, each
   * uuid being a path segment of its own.
   */
  protected edit({ uuid }: Attachment): void {
    const specification = this.open.specification()?.uuid;
    const photos = ['/specifications/detail', specification, 'surfaces', this.surfaceUuid(), 'photos'];
    void this.router.navigate([...photos, uuid, 'edit']);
  }
}
