/*
 * Lists the product clusters of a visit and lets the user mark each as available or not,
 * photograph it and complete the check. A live read supplies the visit with its clusters, and the
 * computed values turn it into rows, a list state and a message. When a visit with an id has no
 * clusters yet, an effect starts the check once, and the stored rows come back through the live
 * read. Beginning, toggling and completing all go through one single action, so they do not
 * overlap.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject, input, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import {
  cameraOutline,
  checkmarkCircle,
  checkmarkCircleOutline,
  closeCircle,
  ellipseOutline,
  imageOutline,
} from 'ionicons/icons';
import { UtilityService } from '../../../../core/utility.service';
import { liveRead } from '../../../../shared/lists/live-read';
import { wayBack } from '../../../../shared/pages/way-back';
import { PickerService } from '../../../../shared/pickers/picker.service';
import { ActionBarComponent } from '../../../../shared/ui/action-bar.component';
import { ActionComponent } from '../../../../shared/ui/action.component';
import { ListStateComponent } from '../../../../shared/ui/list-state.component';
import { PageComponent } from '../../../../shared/ui/page.component';
import { RowComponent } from '../../../../shared/ui/row.component';
import { RowsComponent } from '../../../../shared/ui/rows.component';
import { singleAction } from '../../../../shared/ui/single-action';
import { AvailabilityService, type CheckedCluster } from './availability.service';
import { ClusterPhotoModal } from './cluster-photo.modal';

/**
 * The keys do double duty: toneOf() returns one of them, and the template also uses it as the CSS
 * class that colours the icon. Renaming a key means renaming its style.
 */
const LOOKS = {
  open: { icon: ellipseOutline, text: 'availabilityCheck.status.open' },
  good: { icon: checkmarkCircle, text: 'availabilityCheck.status.available' },
  bad: { icon: closeCircle, text: 'availabilityCheck.status.notAvailable' },
};

/** Which product clusters the visited store has, each with a photo if the user takes one. A tap on a row changes it. */
@Component({
  selector: 'page-availability-check',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    ActionBarComponent,
    ActionComponent,
    IonButton,
    IonIcon,
    ListStateComponent,
    PageComponent,
    RowComponent,
    RowsComponent,
    TranslatePipe,
  ],
  template: `<app-page title="availabilityCheck.label">
    <app-list-state [state]="state()" [text]="message()" (retry)="check.reload()" />
    @if (clusters().length) {
      <app-rows>
        @for (cluster of clusters(); track cluster.uuid) {
          @let tone = toneOf(cluster);
          <app-row [disabled]="acting.running()" (tapped)="acting.start(toggle, cluster)">
            <div class="cluster">
              <ion-icon [class]="'status ' + tone" [icon]="looks[tone].icon" aria-hidden="true" />
              @if (cluster.picture; as picture) {
                <img [src]="'assets/cluster-images/' + picture" alt="" />
              } @else {
                <ion-icon class="picture" [icon]="icons.imageOutline" aria-hidden="true" />
              }
              <div>
                <strong>{{ cluster.product_cluster_name }}</strong>
                <small>{{ looks[tone].text | translate }}</small>
              </div>
            </div>
            <ion-button
              slot="actions"
              fill="clear"
              [attr.aria-label]="('availabilityCheck.takePicture' | translate) + ': ' + cluster.product_cluster_name"
              (click)="openPhoto(cluster)"
            >
              <ion-icon slot="icon-only" [icon]="icons.cameraOutline" aria-hidden="true" />
            </ion-button>
          </app-row>
        }
      </app-rows>
    }
    @if (check.value()?.visit?.id) {
      <app-action-bar slot="footer">
        <app-action
          label="availabilityCheck.completeTask"
          [icon]="icons.checkmarkCircleOutline"
          [disabled]="acting.running()"
          (tapped)="acting.start(complete)"
        />
      </app-action-bar>
    }
  </app-page>`,
  styles: `
    .cluster {
      display: flex;
      align-items: center;
      gap: 14px;
    }
    .cluster > ion-icon,
    img {
      flex: none;
    }
    .status {
      font-size: 1.75rem;
    }
    .open {
      color: var(--muted);
    }
    .good {
      color: var(--good);
    }
    .bad {
      color: var(--bad);
    }
    img,
    .picture {
      box-sizing: border-box;
      width: 56px;
      height: 56px;
      border-radius: 8px;
      object-fit: contain;
    }
    .picture {
      padding: 14px;
      background: var(--open-soft);
      color: var(--muted);
    }
  `,
})
export class AvailabilityCheckPage {
  private readonly availability = inject(AvailabilityService);
  private readonly goBack = wayBack();
  private readonly pickers = inject(PickerService);
  private readonly utility = inject(UtilityService);
  /**
   * A plain field and not a signal, because the effect should not run again when it changes.
   */
  private isBegun = false;

  /** Of the visit. */
  readonly uuid = input.required<string>();

  protected readonly icons = { cameraOutline, checkmarkCircleOutline, imageOutline };
  protected readonly looks = LOOKS;
  /**
   * Both tables matter: the cluster rows for the marks, and the visits because a visit gets its
   * clusters only once it has an id.
   */
  protected readonly check = liveRead({
    read: () => this.availability.read(this.uuid()),
    tables: ['account_product_cluster', 'visits'],
  });
  protected readonly clusters = computed(() => this.check.value()?.clusters ?? []);
  /**
   * A read that succeeds with no clusters counts as empty, so that the list state can explain why
   * nothing is listed.
   */
  protected readonly state = computed(() => {
    const state = this.check.state();
    return state === 'ready' && !this.clusters().length ? 'empty' : state;
  });
  /**
   * Three reasons for an empty list, in this order: no visit was found, the visit has no id yet
   * and must be synchronised first, or it has an id but no clusters.
   */
  protected readonly message = computed(() => {
    const visit = this.check.value()?.visit;
    if (this.state() !== 'empty') return '';
    if (!visit) return 'records.missing';
    return visit.id ? 'availabilityCheck.message.info.noClusters' : 'visits.message.info.synchroniseFirst';
  });

  /** One tap after the other: each goes by what the one before has stored. */
  protected readonly acting = singleAction(
    async (action: (cluster?: CheckedCluster) => Promise<unknown>, cluster?: CheckedCluster) => action(cluster),
    'availability-check',
  );
  /**
   * The new mark is derived from the row passed in, so the reload belongs to the action: rows stay
   * disabled until the list holds the stored value. Otherwise a quick second tap would start from
   * the old mark and store the same value again.
   */
  protected readonly toggle = async (cluster?: CheckedCluster) => {
    await this.availability.toggle(cluster!);
    await this.check.reload();
  };
  /**
   * Only null blocks completion; 0 is an answer, namely not available. The warning leaves the user
   * on the page, and the way back is taken only after the marks are stored.
   */
  protected readonly complete = async () => {
    if (this.clusters().some(({ is_available }) => is_available === null)) {
      const key = 'availabilityCheck.message.warning.pleaseFillInMandatoryFields';
      this.utility.presentI18nToast({ key, color: 'warning' });
      return;
    }
    await this.availability.complete(this.clusters());
    this.goBack();
  };

  /**
   * The effect runs with each new value of the live read. It passes over visits without an id and
   * checks that already have rows.
   */
  constructor() {
    effect(() => {
      const check = this.check.value();
      if (!check?.visit.id || check.clusters.length || this.isBegun) return;
      // Set before the start, since the read may change again while the rows are being written,
      // and a second run would begin the check twice. It also stops repeated attempts when there
      // is nothing to begin with.
      this.isBegun = true;
      // Untracked, so that signals read while the action starts do not become triggers of this
      // effect.
      untracked(() => void this.acting.start(() => this.availability.begin(check.visit)));
    });
  }

  /**
   * Tests for null first, because 0 is falsy too: null gives open, 0 gives bad and 1 gives good.
   */
  protected toneOf({ is_available }: CheckedCluster): keyof typeof LOOKS {
    return is_available === null ? 'open' : is_available ? 'good' : 'bad';
  }

  /**
   * Runs outside the single action, so a photo can be opened while a mark is being stored.
   */
  protected openPhoto({ uuid, product_cluster_name }: CheckedCluster): void {
    void this.pickers.open(ClusterPhotoModal, { clusterUuid: uuid, name: product_cluster_name ?? '' });
  }
}
