/*
 * Edits one surface of a building part and stores it along with its pre-treatments and the filter
 * options of its painting system. The record lives in the editor, while those two extras sit in
 * signals beside it and join the editor as companion input, so that they count as changes and can
 * be cancelled with it. Once a specification is open, the effect in the constructor calls begin,
 * which loads the surface or, failing that, creates one and offers the unfinished one kept
 * earlier. While the surface is new, its changes also flow to the UnfinishedSurface, until store
 * has saved it.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { addOutline, createOutline } from 'ionicons/icons';
import { UtilityService } from '../../../core/utility.service';
import type { PaintingSystemSection } from '../../../database/entities/specifications/painting-system-section';
import { SpecificationSurface } from '../../../database/entities/specifications/specification-surface';
import { SpecificationSurfacePreTreatment } from '../../../database/entities/specifications/specification-surface-pre-treatment';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { PaintingSystemSectionService } from '../../../services/specifications/painting-system-section.service';
import { SectionService } from '../../../services/specifications/section.service';
import { SpecificationBuildingPartService } from '../../../services/specifications/specification-building-part.service';
import { SpecificationSurfaceService } from '../../../services/specifications/specification-surface.service';
import { SurfaceSavingService } from '../../../services/specifications/surface-saving.service';
import { CurrentUser } from '../../../session/current-user';
import { liveRead } from '../../../shared/lists/live-read';
import { RecordCardsComponent } from '../../../shared/pages/record-cards.component';
import { recordEditor } from '../../../shared/pages/record-editor';
import type { ChangedRow } from '../../../shared/pages/record-editor-options';
import { RecordPageComponent } from '../../../shared/pages/record-page.component';
import { PickerService } from '../../../shared/pickers/picker.service';
import { CardComponent } from '../../../shared/ui/card.component';
import { ChoiceService } from '../../../shared/ui/choice.service';
import { RowComponent } from '../../../shared/ui/row.component';
import { RowsComponent } from '../../../shared/ui/rows.component';
import { singleAction } from '../../../shared/ui/single-action';
import { OpenSpecification } from '../open-specification';
import { RichTextModal } from '../rich-text/rich-text.modal';
import { ChosenPreTreatments } from './chosen-pre-treatments';
import { PaintingSystemPickerModal } from './painting-system-picker.modal';
import { PreTreatmentPickerModal } from './pre-treatment-picker.modal';
import { PreTreatmentTextsModal } from './pre-treatment-texts.modal';
import { isSimplified } from './simplified';
import { isWholeNumber, surfaceCards } from './surface-cards';
import { UnfinishedSurface } from './unfinished-surface';

/**
 * What is chosen outside the editor's own fields. Both members may be absent, and an empty object
 * stands for nothing chosen.
 */
type Chosen = Pick<Partial<SpecificationSurface>, 'preTreatments' | 'filterOptions'>;

/** One surface of a building part. An address that names none, but its building part, begins a new one. */
@Component({
  selector: 'page-surface-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    IonButton,
    IonIcon,
    RecordCardsComponent,
    RecordPageComponent,
    RowComponent,
    RowsComponent,
    TranslatePipe,
  ],
  templateUrl: './surface-detail.page.html',
  styleUrl: './surface-detail.page.scss',
})
export class SurfaceDetailPage {
  private readonly buildingParts = inject(SpecificationBuildingPartService);
  private readonly choices = inject(ChoiceService);
  private readonly navigation = inject(NavController);
  private readonly open = inject(OpenSpecification);
  private readonly pickers = inject(PickerService);
  private readonly router = inject(Router);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly saving = inject(SurfaceSavingService);
  private readonly sections = inject(SectionService);
  private readonly systemSections = inject(PaintingSystemSectionService);
  private readonly texts = inject(TranslateService);
  private readonly utility = inject(UtilityService);

  readonly surfaceUuid = input<string>();
  readonly specificationBuildingPartUuid = input<string>();

  protected readonly icons = { add: addOutline, edit: createOutline };
  protected readonly isLocked = this.open.isContentLocked;
  protected readonly isSimplified = isSimplified(inject(CurrentUser));

  /**
   * Turns true at the end of begin for a surface that is being created, and false again in store
   * or at the next begin. It decides whether the unfinished surface is kept.
   */
  private readonly isNew = signal(false);
  /** By which the painting system was picked: stored with the surface. */
  private readonly filterOptions = signal<readonly number[] | undefined>(undefined);
  /**
   * This field and the editor refer to each other. The computed is read later, so it does not
   * matter that the editor is not yet assigned when this line runs.
   */
  protected readonly preTreatments: ChosenPreTreatments = new ChosenPreTreatments(
    computed(() => this.editor.record()?.uuid),
  );
  /**
   * One snapshot for the three that need it: the editor's companion input, the unfinished surface
   * and store. The added rows are copied into a new array, but the rows in it are the same
   * objects.
   */
  private readonly chosen = computed(() => ({
    preTreatments: [...this.preTreatments.added()],
    filterOptions: this.filterOptions(),
  }));
  /**
   * The extras take part through companions.input. An array is truthy even when empty, so a system
   * picked without any filter still counts as a change.
   */
  protected readonly editor = recordEditor({
    service: inject(SpecificationSurfaceService),
    alwaysEdited: true,
    readonly: this.isLocked,
    required: ['name', 'painting_system_id'],
    check: (surface) => this.check(surface),
    companions: {
      input: {
        isChanged: computed(() => !!this.filterOptions() || this.preTreatments.added().length > 0),
        cancel: () => this.setChosen({}),
        typed: Object.assign(() => this.chosen(), { set: (chosen: Chosen) => this.setChosen(chosen) }),
      },
      save: (changes) => this.store(changes),
    },
    leaves: 'at once',
    messages: {
      saved: 'surfaces.message.info.savedSucceed',
      incomplete: 'surfaces.message.info.nameAndPaintingSystemRequired',
    },
    saved: () => this.leave(),
    isKept: this.isNew,
  });
  /**
   * While isNew is false the callback ends before it reads the record or the choices, so changes
   * to an existing surface do not wake the effect in UnfinishedSurface. For a new one the choices
   * are written onto the record object itself, and a change to either leads to another keep.
   */
  private readonly unfinished = new UnfinishedSurface(() => {
    const surface = this.isNew() && this.editor.record();
    return surface ? Object.assign(surface, this.chosen()) : undefined;
  });

  /**
   * A computed passes on its value only when that differs. Typing a name changes the record but
   * not this uuid, so whoever reads it is not notified. The same goes for systemId and
   * hasAlternative below.
   */
  private readonly partUuid = computed(() => this.editor.record()?.specification_building_part_uuid);
  protected readonly buildingPart = liveRead({
    read: async () => {
      const uuid = this.partUuid();
      return uuid ? this.buildingParts.getSpecificationBuildingPartByUuid(uuid) : null;
    },
    tables: ['specification_building_part'],
  });

  private readonly systemId = computed(() => this.editor.record()?.painting_system_id);
  private readonly hasAlternative = computed(() => !!this.editor.record()?.alternative_painting_system_id);
  /**
   * The sections are read for simplified users with a system chosen; otherwise the list is empty.
   */
  protected readonly makeUp = liveRead({
    read: async () => {
      const id = this.systemId();
      return this.isSimplified && id ? this.systemSections.getPaintingSystemSections(id) : [];
    },
  });
  protected readonly makeUpColumns = [
    { label: 'paintingSystemSection.labels.sectionCode', width: 1 },
    { label: 'paintingSystemSection.labels.productName', width: 2 },
    { label: 'paintingSystemSection.labels.numberOfLayers', width: 1 },
  ];
  /**
   * Going from one alternative system to another leaves hasAlternative at true and causes no
   * rebuild, whereas a new systemId does, since its value is read here.
   */
  protected readonly cards = computed(() =>
    surfaceCards({
      isLocked: this.isLocked,
      isSimplified: this.isSimplified,
      has: { system: !!this.systemId(), alternative: this.hasAlternative() },
      pickSystem: () => this.pickSystem(),
    }),
  );

  /**
   * Without a system set there is nothing to offer, which ends in the same warning as a set
   * without comments.
   */
  protected readonly pickComment = singleAction(async () => {
    const systemSet = this.open.specification()?.system_set_id;
    const comments = systemSet ? await this.sections.getAvailableComments(systemSet) : [];
    if (!comments.length) {
      this.utility.presentI18nToast({ key: 'surfaces.message.info.noCommentsAvailable', color: 'warning' });
      return;
    }
    // The text is both value and label, so the first chosen value can go straight into the
    // comments field. Closing the choice without an answer leaves the field as it was.
    const offered = comments.map((text) => ({ value: text, text }));
    const title = this.texts.instant('surfaces.comments.availableComments') as string;
    const chosen = await this.choices.choose(offered, { title, plain: true });
    if (chosen) this.editor.change('comments', chosen[0] as string);
  }, 'surface-comments');

  constructor() {
    // Reduced to a boolean, so that a later change to the open specification does not run the
    // effect again and load the surface over what has been typed.
    const isReady = computed(() => !!this.open.specification());
    effect(() => {
      // Both inputs are read before the condition, so they are tracked even while no specification
      // is open. The call itself is untracked, or signals read by begin up to its first await
      // would also restart it.
      const [surface, part] = [this.surfaceUuid(), this.specificationBuildingPartUuid()];
      if (isReady()) untracked(() => void this.begin(surface, part));
    });
  }

  /**
   * Does nothing until the building part has been read. The modal receives the ChosenPreTreatments
   * object itself, so what it changes there shows here without a result being handed back.
   */
  protected pickPreTreatments(): void {
    const buildingPart = this.buildingPart.value();
    if (buildingPart) void this.pickers.open(PreTreatmentPickerModal, { buildingPart, chosen: this.preTreatments });
  }

  protected editPreTreatment(row: SpecificationSurfacePreTreatment): void {
    void this.pickers.open(PreTreatmentTextsModal, { chosen: this.preTreatments, rows: [row] });
  }

  /**
   * An empty name or description is replaced by the text for "not available" too, not just a
   * missing one.
   */
  protected showSection({ section_name: name, section_description: text }: PaintingSystemSection): void {
    const none = this.texts.instant('common.na') as string;
    void this.pickers.open(RichTextModal, { title: 'sections.info', name: name || none, text: text || none });
  }

  /**
   * Switching isNew off first stops the keeping of the previous surface before load replaces the
   * record. A surface is created only if load found none, a building part is given and the content
   * is not locked.
   */
  private async begin(surface: string | undefined, buildingPart: string | undefined): Promise<void> {
    this.isNew.set(false);
    await this.editor.load(surface);
    if (this.editor.state() !== 'missing' || !buildingPart || this.isLocked()) return;
    // A blank surface is in place before resume asks its question. If the user takes up the
    // unfinished one, that replaces the blank, uuid included; otherwise the blank stays.
    this.create({ uuid: crypto.randomUUID(), specification_building_part_uuid: buildingPart });
    const unfinished = await this.unfinished.resume(buildingPart);
    if (unfinished) this.create(unfinished);
    // From here on what is typed is kept. Before, it would replace the unfinished surface.
    this.isNew.set(true);
  }

  /**
   * The two extras are split off before the rest goes to the editor. For a blank surface both are
   * undefined, which clears whatever was chosen for the one before.
   */
  private create({ preTreatments, filterOptions, ...surface }: Partial<SpecificationSurface>): void {
    this.editor.create(surface);
    this.setChosen({ preTreatments, filterOptions });
  }

  /**
   * Replaces both values rather than merging them. Each row becomes a new entity instance, so the
   * signal does not hold the objects handed in.
   */
  private setChosen({ preTreatments = [], filterOptions }: Chosen): void {
    this.preTreatments.added.set(preTreatments.map((row) => new SpecificationSurfacePreTreatment(row)));
    this.filterOptions.set(filterOptions);
  }

  /**
   * Gives the picked system back to the card that asked. Without a building part or a pick it
   * returns undefined and leaves the earlier filter options alone, so they stay paired with the
   * system they led to.
   */
  private async pickSystem() {
    const buildingPart = this.buildingPart.value();
    const chosen = buildingPart && (await this.pickers.open(PaintingSystemPickerModal, { buildingPart }));
    if (!chosen) return undefined;
    this.filterOptions.set(chosen.filterOptions);
    return chosen.system;
  }

  /**
   * Refuses the save when the building part is gone or isWholeNumber rejects m2. If both apply,
   * the message is the one for the removed part.
   */
  private async check({ m2, specification_building_part_uuid: part }: SpecificationSurface): Promise<boolean> {
    // Without its building part nobody would see the surface again.
    const isRemoved = !(await this.buildingParts.getSpecificationBuildingPartByUuid(part!));
    // Whether the content may be changed is asked last, so a surface that is refused anyway does
    // not raise that question.
    if (!isRemoved && isWholeNumber(m2)) return this.open.mayChangeContent();
    this.utility.presentI18nToast({ key: isRemoved ? 'records.removed' : 'records.problem', color: 'danger' });
    return false;
  }

  /**
   * The save comes before anything is cleared: if it throws, the choices and the unfinished copy
   * are still there. The specification is sent as well when the save reports it as versioned.
   */
  private async store(surface: ChangedRow): Promise<void> {
    const specification = this.open.specification()!;
    const changes = { surface, ...this.chosen() };
    const isVersioned = await this.saving.save(specification, changes);
    if (isVersioned) await this.savedRecords.send({ table: 'specifications', uuid: specification.uuid }, 'at once');
    if (this.isNew()) {
      // Must precede forget, or a change arriving meanwhile would store the unfinished surface
      // again.
      this.isNew.set(false);
      await this.unfinished.forget(this.editor.record()!);
    }
    // Comes after isNew is off. Emptied earlier, the choices of a new surface would be kept as an
    // unfinished one without its pre-treatments.
    this.setChosen({});
  }

  /** Back to the list, unless the user is already on his way to another screen. */
  private leave(): void {
    if (this.router.currentNavigation()) return;
    void this.navigation.navigateBack(`/specifications/detail/${this.open.specification()?.uuid}/surfaces`);
  }
}
