import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { callOutline, closeCircleOutline, mailOutline } from 'ionicons/icons';
import { VisitStatus } from '../../../../database/entities/visits/visit';
import { Launcher } from '../../../../platform/launcher';
import { Mail } from '../../../../platform/mail';
import { CurrentUser } from '../../../../session/current-user';
import { Permission } from '../../../../session/permission';
import { liveRead } from '../../../../shared/lists/live-read';
import { untilLeft } from '../../../../shared/lists/page-visibility';
import { wayBack } from '../../../../shared/pages/way-back';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { DateFormatPipe } from '../../../../shared/pipes/date-format.pipe';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { visitBadge } from '../../../../shared/ui/approval-tone';
import { CardComponent } from '../../../../shared/ui/card.component';
import { ConfirmService } from '../../../../shared/ui/confirm.service';
import { currentDay } from '../../../../shared/ui/current-day';
import { FactComponent } from '../../../../shared/ui/fact.component';
import { FieldComponent } from '../../../../shared/ui/field.component';
import { FieldsComponent } from '../../../../shared/ui/fields.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { AttendeeCardComponent } from './attendee-card.component';
import { CancelVisitModal } from './cancel-visit.modal';
import { OpenVisitService, TABLES_OF_VISIT, type VisitAtAccount } from './open-visit.service';
import { positionCapture } from './position-capture';
import { RescheduleModal } from './reschedule.modal';
import { VisitCheckoutModal } from './visit-checkout.modal';
import { isOfToday } from './visit-days';
import { VisitMapComponent } from './visit-map.component';
import { VisitStepsService } from './visit-steps.service';
import { visitSurveys } from './visit-surveys';
import { VisitTasksComponent } from './visit-tasks.component';

interface Step {
  label: string;
  fill: 'solid' | 'outline';
  color?: string;
  isAllowed: boolean;
  take(visit: VisitAtAccount): Promise<unknown>;
}

/** A visit of "Pellix SFA" at a customer, from its plan over all that is done there to its check-out. */
@Component({
  selector: 'app-page-visit-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ActionBarComponent,
    ActionComponent,
    AttendeeCardComponent,
    CardComponent,
    DateFormatPipe,
    FactComponent,
    FieldComponent,
    FieldsComponent,
    IonButton,
    IonSpinner,
    ListStateComponent,
    PageComponent,
    TranslatePipe,
    VisitMapComponent,
    VisitTasksComponent,
  ],
  templateUrl: './visit-detail.page.html',
  styleUrl: './visit-detail.page.scss',
})
export class VisitDetailPage {
  private readonly confirm = inject(ConfirmService);
  private readonly launcher = inject(Launcher);
  private readonly mail = inject(Mail);
  private readonly me = inject(CurrentUser);
  private readonly goBack = wayBack();
  private readonly pickers = inject(PickerService);
  private readonly reader = inject(OpenVisitService);
  private readonly router = inject(Router);
  private readonly stepService = inject(VisitStepsService);
  private readonly texts = inject(TranslateService);
  private readonly today = currentDay();
  private readonly untilLeft = untilLeft();

  readonly uuid = input.required<string>();

  protected readonly icons = { call: callOutline, cancel: closeCircleOutline, mail: mailOutline };
  protected readonly opened = liveRead({ read: () => this.reader.read(this.uuid()), tables: TABLES_OF_VISIT });
  private readonly visit = computed(() => this.opened.value()?.visit);
  protected readonly surveys = visitSurveys(() => ({ uuid: this.uuid(), id: this.visit()?.id }));
  protected readonly capture = positionCapture(() => this.visit()?.account_id);

  protected readonly badge = computed(() => visitBadge(this.visit()?.status_id));
  protected readonly isInProgress = computed(() => this.visit()?.status_id === VisitStatus.IN_PROGRESS);
  protected readonly isCompleted = computed(() => this.visit()?.status_id === VisitStatus.COMPLETED);
  protected readonly showsExternalId = computed(() => this.me.may(Permission.ACCOUNT_SHOW_EXTERNAL_ID_PELLIX_SFA_APP));
  protected readonly maySavePosition = computed(() =>
    this.me.may(Permission.ALLOW_CAPTURE_OF_ACCOUNTS_GEOLOCATION_ADDRESS_PELLIX_SFA_APP),
  );
  protected readonly accountName = computed(() =>
    [this.visit()?.account_name, this.visit()?.account_name2].filter(Boolean).join(' · '),
  );
  protected readonly place = computed(() => ({
    latitude: this.visit()?.account_primary_address_lat,
    longitude: this.visit()?.account_primary_address_lon,
    label: this.visit()?.location || this.accountName(),
  }));

  /** The ways on from here. Only a visit of today begins, or begins again. */
  protected readonly steps = computed((): Step[] => {
    const visit = this.visit();
    if (!visit) return [];
    const isAllowed = isOfToday(visit, this.today());
    switch (visit.status_id) {
      case VisitStatus.PLANNED:
        return [
          {
            label: 'visitDetail.checkIn',
            fill: 'solid',
            color: 'success',
            isAllowed,
            take: (current) => this.stepService.checkIn(current, this.untilLeft()),
          },
          ...(this.me.may(Permission.CREATE_TELE_SALES_ORDER_PELLIX_SFA_APP)
            ? [
                {
                  label: 'visitDetail.checkInWithCall',
                  fill: 'outline' as const,
                  isAllowed,
                  take: (current: VisitAtAccount) => this.stepService.checkInWithCall(current),
                },
              ]
            : []),
        ];
      case VisitStatus.IN_PROGRESS:
        return [
          {
            label: 'visitDetail.checkOut',
            fill: 'solid',
            color: 'danger',
            isAllowed: true,
            take: (current) => this.checkOut(current),
          },
        ];
      case VisitStatus.COMPLETED:
        return [{ label: 'visitDetail.reopen', fill: 'outline', isAllowed, take: (current) => this.reopen(current) }];
      default:
        return [];
    }
  });
  protected readonly taken = signal('');
  protected readonly taking = singleAction(async ({ label, take }: Step) => {
    this.taken.set(label);
    await take(this.visit()!);
    await this.opened.reload();
  }, 'visit-detail');

  protected readonly mailing = singleAction(
    () => this.mail.compose({ subject: '', body: '', to: [this.visit()!.account_general_email!], attachments: [] }),
    'visit-detail',
  );
  protected readonly calling = singleAction(
    () => this.launcher.dial(this.visit()!.account_general_phone!),
    'visit-detail',
  );

  protected async reschedule(): Promise<void> {
    if (!(await this.pickers.open(RescheduleModal, { visit: this.visit()! }))) return;
    void this.surveys.ask();
    await this.opened.reload();
  }

  protected async cancel(): Promise<void> {
    if (await this.pickers.open(CancelVisitModal, { visit: this.visit()! })) this.goBack();
  }

  private async checkOut(visit: VisitAtAccount): Promise<void> {
    if (await this.pickers.open(VisitCheckoutModal, { visit })) await this.router.navigate(['/sfa-talu/agenda']);
  }

  private async reopen(visit: VisitAtAccount): Promise<void> {
    const message = this.texts.instant('visits.message.dialog.reopenVisit.sfaMessage') as string;
    if (await this.confirm.askFor('visits.message.dialog.reopenVisit', { message }))
      await this.stepService.reopen(visit);
  }
}
