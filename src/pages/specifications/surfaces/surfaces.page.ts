import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { addOutline, createOutline, imagesOutline, trashOutline } from 'ionicons/icons';
import { UtilityService } from '../../../core/utility.service';
import type { SpecificationSurface } from '../../../database/entities/specifications/specification-surface';
import type { SpecificationSurfacePreTreatment } from '../../../database/entities/specifications/specification-surface-pre-treatment';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { SpecificationSurfacePhotoService } from '../../../services/specifications/specification-surface-photo.service';
import { SpecificationSurfacePreTreatmentService } from '../../../services/specifications/specification-surface-pre-treatment.service';
import { SpecificationSurfaceService } from '../../../services/specifications/specification-surface.service';
import { drawnInBatches } from '../../../shared/lists/drawn-in-batches';
import { liveRead } from '../../../shared/lists/live-read';
import { PickerService } from '../../../shared/pickers/picker.service';
import { CardComponent } from '../../../shared/ui/card.component';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { FieldComponent } from '../../../shared/ui/field.component';
import { FieldsComponent } from '../../../shared/ui/fields.component';
import { ListStateComponent } from '../../../shared/ui/list-state.component';
import { PageComponent } from '../../../shared/ui/page.component';
import { singleAction } from '../../../shared/ui/single-action';
import { codedName } from '../coded-name';
import { OpenSpecification } from '../open-specification';
import { RichTextModal } from '../rich-text/rich-text.modal';
import { PaintingSystemTextModal } from './painting-system-text.modal';

const QUESTION = 'surfaces.message.dialog.deleteSurface';

/** What is painted of each building part, and with what. */
@Component({
  selector: 'page-surfaces',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    FieldComponent,
    FieldsComponent,
    IonButton,
    IonIcon,
    ListStateComponent,
    PageComponent,
    RouterLink,
    TranslatePipe,
  ],
  templateUrl: './surfaces.page.html',
  styleUrl: './surfaces.page.scss',
})
export class SurfacesPage {
  private readonly confirm = inject(ConfirmService);
  protected readonly open = inject(OpenSpecification);
  private readonly photos = inject(SpecificationSurfacePhotoService);
  private readonly pickers = inject(PickerService);
  private readonly preTreatments = inject(SpecificationSurfacePreTreatmentService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly surfaces = inject(SpecificationSurfaceService);
  private readonly texts = inject(TranslateService);
  private readonly utility = inject(UtilityService);

  protected readonly icons = { add: addOutline, edit: createOutline, remove: trashOutline, photos: imagesOutline };
  protected readonly isLocked = this.open.isContentLocked;
  protected readonly address = computed(() => `/specifications/detail/${this.open.specification()?.uuid}/surfaces`);

  private readonly id = computed(() => this.open.specification()?.id);
  protected readonly read = liveRead({
    read: () => this.readParts(this.id()),
    isReady: this.open.isRead,
    tables: [
      'specification_building_part',
      'building_parts',
      'specification_surfaces',
      'specification_surface_pre_treatment',
      'attachments',
    ],
  });
  private readonly drawn = drawnInBatches(() => this.read.value()?.parts.flatMap(({ surfaces }) => surfaces) ?? []);
  protected readonly parts = computed(() => {
    const drawn = new Set(this.drawn());
    return this.read.value()?.parts.map(({ uuid, building_part_name: name, surfaces }) => ({
      ...{ uuid, name, count: surfaces.length },
      surfaces: surfaces.filter((surface) => drawn.has(surface)),
    }));
  });
  protected readonly state = computed(() => (this.parts() ? 'empty' : this.read.state()));

  protected readonly remove = singleAction(async (surface: SpecificationSurface) => {
    const message = [`${this.texts.instant(`${QUESTION}.message`)}\n\n`, { bold: surface.name ?? '' }];
    if (!(await this.confirm.askFor(QUESTION, { destructive: true, message }))) return;
    if (!(await this.open.mayChangeContent())) return;
    await this.surfaces.deleteP(surface);
    this.utility.presentI18nToast({ key: 'surfaces.message.info.deletedSucceed', color: 'success' });
    const { uuid } = surface;
    await Promise.all([
      this.read.reload(),
      this.savedRecords.send({ table: 'specification_surfaces', uuid }, 'at once'),
    ]);
  }, 'surfaces');

  protected editText({ uuid }: SpecificationSurface, isAlternative = false): void {
    void this.pickers.open(PaintingSystemTextModal, { uuid, isAlternative, specification: this.open });
  }

  protected show({ pre_treatment_code: code, name, description: text }: SpecificationSurfacePreTreatment): void {
    void this.pickers.open(RichTextModal, { title: 'preTreatments.detail', name: codedName(code, name), text });
  }

  /** Everything for all surfaces at once: there may be hundreds. */
  private async readParts(id: number | null | undefined) {
    const parts = id ? await this.surfaces.getSpecificationBuildingPartSurfaces(id) : [];
    const surfaces = parts.flatMap((part) => part.surfaces);
    const [photos] = await Promise.all([
      this.photos.countSpecificationSurfacePhotos(surfaces.map(({ uuid }) => uuid)),
      this.preTreatments.attachSpecificationSurfacesPreTreatments(surfaces),
    ]);
    return { parts, photos };
  }
}
