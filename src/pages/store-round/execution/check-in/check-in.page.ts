import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmarkCircle, timeOutline } from 'ionicons/icons';
import { environment } from '../../../../core/environment';
import type { PositionResult } from '../../../../core/geolocation.service';
import { LoggerService } from '../../../../core/logger.service';
import { PictureService } from '../../../../core/picture.service';
import { UtilityService } from '../../../../core/utility.service';
import { AttachmentType } from '../../../../database/entities/system/attachment';
import { VisitStatus } from '../../../../database/entities/visits/visit';
import { SavedRecordsService } from '../../../../jobs/saved-records.service';
import { dealerName } from '../../../../services/accounts/stores';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { MapViewModal } from '../../../../shared/accounts/map-view.modal';
import { storePosition } from '../../../../shared/accounts/store-position';
import { StorePositionComponent } from '../../../../shared/accounts/store-position.component';
import { liveRead } from '../../../../shared/lists/live-read';
import { untilLeft } from '../../../../shared/lists/page-visibility';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { PhotoComponent } from '../../../../shared/pictures/photo.component';
import { PhotosService } from '../../../../shared/pictures/photos.service';
import { surveyAddress } from '../../../../shared/surveys/survey-address';
import { visitBadge } from '../../../../shared/ui/approval-tone';
import { CardComponent } from '../../../../shared/ui/card.component';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { FieldComponent } from '../../../../shared/ui/field.component';
import { FieldsComponent } from '../../../../shared/ui/fields.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { VisitProgressService } from '../../../../shared/visits/visit-progress.service';
import { JobQueueService } from '../../../../sync/queue/job-queue.service';
import { LARGEST_DISTANCE, nextStep, type Step } from './next-step';
import { OpenedVisitsService, VISIT_TABLES, type OpenedVisit } from './opened-visits.service';

const MESSAGES = 'visitExecution.checkIn.messages';

/** What support looks for in the log. */
const sectionOf = (step: Step | 'retake') => (step === 'checkOut' ? 'visit-check-out' : 'visit-check-in');

/** A visit to a store, from check-in to check-out: photo and survey lie between. Managers look at what was done. */
@Component({
  selector: 'app-check-in',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    FieldComponent,
    FieldsComponent,
    IonButton,
    IonIcon,
    IonToggle,
    ListStateComponent,
    PageComponent,
    PhotoComponent,
    StorePositionComponent,
    TranslatePipe,
  ],
  templateUrl: './check-in.page.html',
  styleUrl: './check-in.page.scss',
})
export class CheckInPage {
  private readonly confirm = inject(ConfirmService);
  private readonly jobQueue = inject(JobQueueService);
  private readonly logger = inject(LoggerService);
  private readonly me = inject(CurrentUser);
  private readonly openedVisits = inject(OpenedVisitsService);
  private readonly photos = inject(PhotosService);
  private readonly pickers = inject(PickerService);
  private readonly pictures = inject(PictureService);
  private readonly progress = inject(VisitProgressService);
  private readonly router = inject(Router);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly untilLeft = untilLeft();
  private readonly utility = inject(UtilityService);

  readonly uuid = input.required<string>();

  protected readonly opened = liveRead({ read: () => this.openedVisits.read(this.uuid()), tables: VISIT_TABLES });
  private readonly visit = computed(() => this.opened.value()?.visit);
  protected readonly badge = computed(() => visitBadge(this.visit()?.status_id));
  protected readonly isManager = computed(() => this.me.may(Permission.VISIT_PLAN_APPROVAL_QUORVANE_APP));
  private readonly isCompleted = computed(() => this.visit()?.status_id === VisitStatus.COMPLETED);
  protected readonly position = storePosition({
    store: () => this.opened.value()?.store,
    follows: () => !this.isManager() && !this.isCompleted(),
  });

  /** Of a store that has gone to a colleague only the name may be here, and he looks after its position. */
  protected readonly showsPosition = computed(() => !this.isManager() && !this.opened.value()?.store.deleted_at);

  /** Only outside production a user may change these two, to try the rules. */
  protected readonly hasTestOptions = computed(() => !environment.production && !this.isManager());
  protected readonly checksDistance = signal(environment.gpsConfig.distanceCheck);
  protected readonly needsPhoto = signal(true);

  protected readonly parts = computed(() => {
    const { photo, isSurveyComplete } = this.opened.value() ?? {};
    const parts = { photo: !!photo || !this.needsPhoto(), survey: !!isSurveyComplete, visit: this.isCompleted() };
    return Object.entries(parts).map(([name, isDone]) => ({ name, isDone }));
  });
  protected readonly step = computed<Step | undefined>(() => {
    const opened = this.opened.value();
    if (!opened) return undefined;
    if (this.isManager()) return 'viewSurvey';
    const { visit, store, photo, isSurveyComplete } = opened;
    const progress = {
      isCheckedIn: visit.is_checkin_done,
      isCheckedOut: visit.is_checkout_done,
      hasPhoto: !!photo,
      isSurveyComplete,
      isStoreLocated: store.has_valid_location,
      distance: this.position.distance(),
    };
    return nextStep(progress, {
      checksDistance: this.checksDistance(),
      needsPhoto: this.needsPhoto(),
      mayForce: this.me.may(Permission.SHOW_FORCE_CHECKIN_BUTTON_ON_VISIT_DETAIL_PAGE_QUORVANE_APP),
    });
  });
  /** Too far from the store to check in. It no longer matters once the user has checked in, by force or not. */
  protected readonly isTooFar = computed(
    () => this.checksDistance() && !this.visit()?.is_checkin_done && (this.position.distance() ?? 0) > LARGEST_DISTANCE,
  );
  protected readonly wasForced = computed(
    () => this.visit()?.distance_check_disabled === 1 && this.visit()?.status_id !== VisitStatus.PLANNED,
  );
  protected readonly mayRetake = computed(() => !this.isManager() && !this.visit()?.is_checkout_done);

  protected readonly dealerName = dealerName;
  protected readonly icons = { done: checkmarkCircle, pending: timeOutline };
  protected readonly acting = singleAction(
    (step: Step | 'retake') => this.steps[step](this.opened.value()!),
    sectionOf,
  );
  private readonly steps: Record<Step | 'retake', (opened: OpenedVisit) => Promise<unknown>> = {
    checkIn: (opened) => this.checkIn(opened),
    forceCheckin: (opened) => this.forceCheckIn(opened),
    takePicture: async (opened) => {
      const until = this.untilLeft();
      if ((await this.takePicture(opened)) && !until.aborted) await this.openSurvey(opened);
    },
    retake: (opened) => this.takePicture(opened),
    continueSurvey: (opened) => this.openSurvey(opened),
    viewSurvey: (opened) => this.openSurvey(opened),
    checkOut: (opened) => this.checkOut(opened),
  };

  protected openMap({ store }: OpenedVisit): void {
    void this.pickers.open(MapViewModal, { accountIds: [store.id!] });
  }

  private async checkIn(opened: OpenedVisit): Promise<void> {
    const here = await this.findPosition('checkIn');
    if (!here || (this.checksDistance() && this.isFar('checkIn'))) return;
    await this.progress.checkIn(opened.visit, here);
    await this.afterCheckIn(opened);
  }

  private async forceCheckIn(opened: OpenedVisit): Promise<void> {
    if (!(await this.confirm.askFor(`${MESSAGES}.dialog.forceCheckIn`))) return;
    await this.progress.checkIn(opened.visit, undefined, { distance_check_disabled: 1 });
    await this.afterCheckIn(opened);
  }

  private async afterCheckIn(opened: OpenedVisit): Promise<void> {
    await this.savedRecords.send({ table: 'visits', uuid: opened.visit.uuid }, 'at once');
    await this.opened.reload();
    await this.steps[this.needsPhoto() ? 'takePicture' : 'continueSurvey'](opened);
  }

  /** Another photo replaces the one before. False where there is none. */
  private async takePicture({ visit, photo }: OpenedVisit): Promise<boolean> {
    const [address] = await this.pictures.takePicture();
    const values = { related_model_uuid: visit.uuid, type_id: AttachmentType.PHOTO };
    const taken = address && (await this.photos.replace(photo, address, values));
    if (!taken) return false;
    await this.savedRecords.send({ table: 'attachments', uuid: taken.uuid }, 'with the synchronisation');
    return true;
  }

  private async openSurvey({ survey, visit }: OpenedVisit): Promise<void> {
    if (survey) await this.router.navigate(surveyAddress(survey.uuid, visit.id ?? 0));
    else this.tell('storeHasNoSurvey');
  }

  private async checkOut({ visit, store }: OpenedVisit): Promise<void> {
    let here: PositionResult | undefined;
    if (this.checksDistance()) {
      here = await this.findPosition('checkOut');
      if (!here || this.isFar('checkOut')) return;
      if (!store.has_valid_location) return this.tell('noLocationKnown');
    }
    await this.progress.checkOut(visit, here);
    await this.jobQueue.createSyncJob();
  }

  /**
   * Nothing, after the user was told, where the device does not know it. Nothing either for who has left meanwhile: he
   * may be at another store.
   */
  private async findPosition(step: Step): Promise<PositionResult | undefined> {
    // He may have come closer since.
    this.utility.endNotices(['failedLocation', 'failedDistance'].map((message) => `${MESSAGES}.${message}`));
    const until = this.untilLeft();
    const here = await this.position.read(until);
    if (until.aborted) return undefined;
    if (here.coords) return here;
    void this.logger.error('Could not get user position', { ...this.details(step), error_msg: here.message });
    this.tell('failedLocation');
    return undefined;
  }

  /** Whether the user is too far from the store, which he is then told. */
  private isFar(step: Step): boolean {
    const value = this.position.distance() ?? 0;
    if (value <= LARGEST_DISTANCE) return false;
    const details = { ...this.details(step), distance: value, max_distance_meters: LARGEST_DISTANCE };
    void this.logger.error('Too far from the store', details);
    this.tell('failedDistance', { value: this.position.distanceInWords() });
    return true;
  }

  private details(step: Step) {
    return { section: sectionOf(step), visit_uuid: this.uuid(), store_uuid: this.opened.value()?.store.uuid };
  }

  private tell(message: string, parameters = {}): void {
    this.utility.presentI18nToast({ key: `${MESSAGES}.${message}`, parameters, color: 'danger' });
  }
}
