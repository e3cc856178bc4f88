/*
 * Lists the photos of one question and, while the form can be edited, lets the user add and remove
 * them. Both actions get their input from the user first, by picture or by confirmation, and then
 * hand the change to the form, which does the storing. The component keeps no list of its own;
 * what it shows is computed from the form and the question. While an action runs, its buttons are
 * disabled.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { cameraOutline, trashOutline } from 'ionicons/icons';
import { PictureService } from '../../../core/picture.service';
import { UtilityService } from '../../../core/utility.service';
import type { Attachment } from '../../../database/entities/system/attachment';
import { photoAction } from '../../../shared/pictures/photo-action';
import { PhotoComponent } from '../../../shared/pictures/photo.component';
import { PhotosComponent } from '../../../shared/pictures/photos.component';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { singleAction } from '../../../shared/ui/single-action';
import type { AskedQuestion } from './open-survey.service';
import type { SurveyForm } from './survey-form';

/** The photos that answer a question. They are stored as soon as they are taken. */
@Component({
  selector: 'app-question-photos',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, IonIcon, PhotoComponent, PhotosComponent, TranslatePipe],
  template: `@if (form().isEditable()) {
      <ion-button fill="outline" [disabled]="adding.running()" (click)="adding.start()">
        <ion-icon slot="start" [icon]="icons.cameraOutline" aria-hidden="true" />
        {{ (isCameraOnly() ? 'surveyQuestions.form.take_photo' : 'surveyQuestions.form.addAttachments') | translate }}
      </ion-button>
    }
    <app-photos>
      @for (photo of photos(); track photo.uuid) {
        <app-photo [photo]="photo" [alt]="question().question">
          @if (form().isEditable()) {
            <ion-button
              fill="clear"
              color="critical"
              size="small"
              [disabled]="removing.running()"
              [attr.aria-label]="'surveys.message.dialog.deleteSurveyAnswerAttachment.title' | translate"
              (click)="removing.start(photo)"
            >
              <ion-icon slot="icon-only" [icon]="icons.trashOutline" aria-hidden="true" />
            </ion-button>
          }
        </app-photo>
      } @empty {
        <p>{{ 'surveys.message.noAttachments' | translate }}</p>
      }
    </app-photos>`,
  styles: `
    app-photos {
      margin-top: 12px;
    }
    p {
      margin: 0;
      color: var(--muted);
    }
  `,
})
export class QuestionPhotosComponent {
  private readonly confirm = inject(ConfirmService);
  private readonly pictures = inject(PictureService);
  private readonly utility = inject(UtilityService);

  /**
   * The form decides whether photos can be changed, and the buttons to add and remove are left out
   * when they cannot.
   */
  readonly form = input.required<SurveyForm>();
  readonly question = input.required<AskedQuestion>();

  protected readonly icons = { cameraOutline, trashOutline };
  /**
   * Asked of the form each time it changes, so there is no second list to keep in step.
   */
  protected readonly photos = computed(() => this.form().photosOf(this.question()));
  /**
   * The double negation turns a missing setting into false, so such a question offers more than
   * the camera.
   */
  protected readonly isCameraOnly = computed(() => !!this.question().question_meta_object.is_camera_only);

  protected readonly adding = photoAction(async () => {
    const taken = await (this.isCameraOnly() ? this.pictures.takePicture() : this.pictures.addPictures());
    // Form and question are read once the pictures are there, so the inputs of that moment count,
    // not those at the tap.
    await this.form().addPhotos(this.question(), taken);
  }, 'survey-photos');

  /**
   * One action serves all photos: while one of them is being removed, the buttons of the others
   * are disabled too.
   */
  protected readonly removing = singleAction(async (photo: Attachment) => {
    const key = 'surveys.message.dialog.deleteSurveyAnswerAttachment';
    // Without a yes it ends here, before the form has been touched.
    if (!(await this.confirm.askFor(key, { destructive: true }))) return;
    // Success is told only when the form reports it.
    if (await this.form().removePhoto(photo)) {
      const told = 'surveys.message.info.surveyAnswerAttachmentDeletedSucceed';
      this.utility.presentI18nToast({ key: told, color: 'success' });
    }
  }, 'survey-photos');
}
