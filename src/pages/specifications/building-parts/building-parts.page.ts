/*
 * Lets the user move building parts between two cards: those the catalogue offers and those the
 * specification has. One live read fills both cards, so a part leaves one as it enters the other.
 * Choosing and removing follow the same path: check that the content may change, write the record,
 * then reload the cards and send the record, and log the act at the end. Taps on available parts
 * go through a lock, because each must see the outcome of the one before it.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { addOutline, trashOutline } from 'ionicons/icons';
import { LoggerService } from '../../../core/logger.service';
import { UtilityService } from '../../../core/utility.service';
import { WriteLock } from '../../../database/connection';
import type { BuildingPart } from '../../../database/entities/specifications/building-part';
import type { SpecificationBuildingPart } from '../../../database/entities/specifications/specification-building-part';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { BuildingPartService } from '../../../services/specifications/building-part.service';
import { SpecificationBuildingPartService } from '../../../services/specifications/specification-building-part.service';
import { liveRead } from '../../../shared/lists/live-read';
import { CardComponent } from '../../../shared/ui/card.component';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { ListStateComponent } from '../../../shared/ui/list-state.component';
import { PageComponent } from '../../../shared/ui/page.component';
import { RowComponent } from '../../../shared/ui/row.component';
import { RowsComponent } from '../../../shared/ui/rows.component';
import { singleAction } from '../../../shared/ui/single-action';
import { OpenSpecification } from '../open-specification';

/**
 * Names this page to singleAction and to the error handler.
 */
const SECTION = 'building-parts';
const QUESTION = 'buildingParts.message.dialog.deleteBuildingPart';

/** Which parts of the building are painted. All other tabs work on the parts that are chosen here. */
@Component({
  selector: 'page-building-parts',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CardComponent,
    IonButton,
    IonIcon,
    ListStateComponent,
    PageComponent,
    RowComponent,
    RowsComponent,
    TranslatePipe,
  ],
  templateUrl: './building-parts.page.html',
  styleUrl: './building-parts.page.scss',
})
export class BuildingPartsPage {
  private readonly catalogue = inject(BuildingPartService);
  private readonly confirm = inject(ConfirmService);
  private readonly logger = inject(LoggerService);
  protected readonly open = inject(OpenSpecification);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly service = inject(SpecificationBuildingPartService);
  /**
   * Runs the taps of select one after the other; removing a part does not pass through it.
   */
  private readonly taps = new WriteLock();
  private readonly texts = inject(TranslateService);
  private readonly utility = inject(UtilityService);

  protected readonly icons = { add: addOutline, remove: trashOutline };
  protected readonly isLocked = this.open.isContentLocked;
  /** Whether the cards are open: the first one is long. */
  protected readonly opened = { available: signal(true), selected: signal(true) };

  /**
   * Has three outcomes that the read tells apart: undefined while there is no specification yet,
   * an empty value for one without an id, and otherwise the id.
   */
  private readonly id = computed(() => this.open.specification()?.id);
  private readonly systemSet = computed(() => this.open.specification()?.system_set_id);
  protected readonly parts = liveRead({
    read: async () => {
      // Both signals are read before the first await, since Angular does not track a signal that
      // is read after one.
      const [id, systemSet] = [this.id(), this.systemSet()];
      // The specification itself is still being read.
      if (id === undefined) return null;
      // A specification without an id has no parts to look for. Two empty lists, unlike null, make
      // the cards say that they are empty instead of loading.
      if (!id) return { available: [], selected: [] };
      // The two reads do not need each other, so they run side by side. A missing system set goes
      // to the catalogue as null.
      const [offered, selected] = await Promise.all([
        this.catalogue.getBuildingParts(systemSet ?? null),
        this.service.getSpecificationBuildingParts(id),
      ]);
      const chosen = new Set(selected.map(({ building_part_id }) => building_part_id));
      // If the catalogue offers parts 1, 2 and 3 and the specification has 2, then 1 and 3 stay
      // available. The comparison is on the id of the catalogue part, not on that of the link
      // record.
      return { available: offered.filter((part) => !chosen.has(part.id!)), selected };
    },
    isReady: this.open.isRead,
    tables: ['building_parts', 'specification_building_part'],
  });

  /** What stands in a card without rows. */
  protected readonly emptyState = computed(() => {
    // The value comes first: once there are lists, a card without rows is empty, even if a later
    // read fails. Null from the read falls through and shows as loading.
    if (this.parts.value()) return 'empty';
    return this.parts.state() === 'failed' ? 'failed' : 'loading';
  });

  /**
   * The right to change the content is asked for after the confirmation, so that it is tested
   * right before the write. A no to either question leaves the part in place.
   */
  protected readonly remove = singleAction(async (part: SpecificationBuildingPart) => {
    const { building_part_id: id, building_part_name: name } = part;
    // The name is a piece of its own so that it can be bold; a part without a name adds an empty
    // piece.
    const message = [`${this.texts.instant(`${QUESTION}.message`)}\n\n`, { bold: name ?? '' }];
    if (!(await this.confirm.askFor(QUESTION, { destructive: true, message }))) return;
    if (!(await this.open.mayChangeContent())) return;
    await this.service.deleteP(part);
    // One that never left the device is gone without a trace.
    await Promise.all([this.parts.reload(), part.synced_at && this.send(part.uuid)]);
    this.log('User has removed a building part', 'remove', id, name);
  }, SECTION);

  /** Parts are tapped in quick succession: each gets its turn, and a second tap on the same finds it chosen. */
  protected select(part: BuildingPart): Promise<void> {
    // An error ends up here and not with the caller, as a tap has nobody waiting for its promise.
    return this.taps.run(() => this.choose(part)).catch((error) => this.utility.handleError(error, SECTION));
  }

  private async choose(part: BuildingPart): Promise<void> {
    // Looked up when the turn comes, not at the moment of the tap. By then the previous turn has
    // reloaded the lists, so a part that was tapped twice is no longer available and the second
    // turn stops here.
    const isAvailable = this.parts.value()?.available.some(({ uuid }) => uuid === part.uuid);
    if (!isAvailable || !(await this.open.mayChangeContent())) return;
    // There is a specification at this point, because available holds parts only after a read with
    // its id.
    const { uuid } = await this.service.selectBuildingPart(this.open.specification()!, part);
    // The turn must last until the reload is done. If it ended earlier, the next tap would still
    // find the old lists.
    await Promise.all([this.parts.reload(), this.send(uuid)]);
    this.log('User has added a building part', 'add', part.id, part.name);
  }

  private send(uuid: string): Promise<void> {
    return this.savedRecords.send({ table: 'specification_building_part', uuid }, 'at once');
  }

  /**
   * Not awaited, so that logging does not hold up the action. The specification is the object of
   * the entry and the building part its target.
   */
  private log(message: string, action: string, target_id: number | null, target_name?: string | null): void {
    const specification = { section: 'flow', object: 'specification', object_id: this.id() };
    void this.logger.info(message, { ...specification, action, target: 'building_part', target_id, target_name });
  }
}
