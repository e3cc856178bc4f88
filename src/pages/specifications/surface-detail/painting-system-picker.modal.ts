/*
 * Shows the painting systems of one building part and closes with the system tapped, together with
 * the ids of the filter options in force at that moment. One live read delivers the systems, the
 * options of each system and the filters, so that the list, the filter fields and the text for an
 * empty list derive from the same result. Setting or clearing an option replaces the map of
 * options, from which the list is computed anew. As long as there are filters and none is set, the
 * list stays empty and the user is asked to choose a filter first.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOutline } from 'ionicons/icons';
import type { PaintingSystem } from '../../../database/entities/specifications/painting-system';
import type { PaintingSystemFilterOption } from '../../../database/entities/specifications/painting-system-filter';
import type { SpecificationBuildingPart } from '../../../database/entities/specifications/specification-building-part';
import { PaintingSystemFilterOptionService } from '../../../services/specifications/painting-system-filter-option.service';
import { PaintingSystemService } from '../../../services/specifications/painting-system.service';
import { UserPaintingSystemService } from '../../../services/specifications/user-painting-system.service';
import { CurrentUser } from '../../../session/current-user';
import { Permission } from '../../../session/permission';
import { liveRead } from '../../../shared/lists/live-read';
import { closeOwnModal } from '../../../shared/pickers/own-modal';
import { ChoiceService } from '../../../shared/ui/choice.service';
import { ConfirmService } from '../../../shared/ui/confirm.service';
import { FieldComponent } from '../../../shared/ui/field.component';
import { FieldsComponent } from '../../../shared/ui/fields.component';
import { CatalogueModalComponent } from './catalogue-modal.component';

export interface ChosenPaintingSystem {
  system: PaintingSystem;
  /** The ids of the filter options by which it was found. */
  filterOptions: number[];
}

/** Lets the user choose among the painting systems of a building part. */
@Component({
  selector: 'modal-painting-system-picker',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CatalogueModalComponent, FieldComponent, FieldsComponent, IonButton, IonIcon, TranslatePipe],
  template: `<app-catalogue-modal
    title="paintingSystem.allAvailable"
    noFavourites="paintingSystem.message.info.noFavoritePaintingSystemAvailable"
    [noItems]="
      isUnfiltered() ? 'paintingSystem.message.info.chooseFilter' : 'paintingSystem.message.info.noneAvailable'
    "
    [heading]="buildingPart().building_part_name"
    [items]="shown()"
    [state]="offer.state()"
    [searchColumns]="['name', 'code', 'top_coat_name', 'description']"
    [bookmarks]="bookmarks"
    (chosen)="choose($event)"
    (retry)="offer.reload()"
    (closed)="close()"
  >
    @if (filters().length) {
      <app-fields slot="top">
        @for (filter of filters(); track filter.name) {
          @let chosen = options().get(filter.name);
          <app-field [label]="filter.name" [class.set]="chosen">
            <button type="button" (click)="narrow(filter.name, filter.options)">{{ chosen?.name }}</button>
            @if (chosen) {
              <ion-button
                fill="clear"
                [attr.aria-label]="('buttons.clear' | translate) + ' ' + filter.name"
                (click)="set(filter.name, undefined)"
              >
                <ion-icon slot="icon-only" aria-hidden="true" [icon]="clearIcon" />
              </ion-button>
            }
          </app-field>
        }
      </app-fields>
    }
  </app-catalogue-modal>`,
  styles: `
    app-fields {
      grid-template-columns: repeat(2, minmax(0, 1fr));
      margin-bottom: 16px;
    }
    app-field {
      position: relative;
    }
    /* In place of the arrow. */
    app-field ion-button {
      position: absolute;
      bottom: -12px;
      inset-inline-end: -9px;
      width: 44px;
      height: 44px;
      margin: 0;
    }
    app-field.set button {
      background-image: none;
    }
  `,
})
export class PaintingSystemPickerModal {
  private readonly catalogue = inject(PaintingSystemService);
  private readonly choices = inject(ChoiceService);
  private readonly confirm = inject(ConfirmService);
  private readonly filterOptions = inject(PaintingSystemFilterOptionService);
  /**
   * Asked once, when the modal is created. Without the permission `read` yields no filters, and
   * all systems are listed at once.
   */
  private readonly mayFilter = inject(CurrentUser).may(Permission.USE_PAINTING_SYSTEM_FILTER_QUORVANE_APP);

  readonly buildingPart = input.required<SpecificationBuildingPart>();
  /**
   * `choose` passes a result, closing the catalogue passes none, so whoever opens this must expect
   * both.
   */
  readonly close = closeOwnModal<ChosenPaintingSystem>();

  protected readonly bookmarks = inject(UserPaintingSystemService);
  protected readonly clearIcon = closeOutline;
  /**
   * The building part is read inside the function: a required input has no value yet while the
   * fields are initialised.
   */
  protected readonly offer = liveRead({ read: () => this.read(this.buildingPart().building_part_id!) });
  /** What is chosen, by the name of its filter. */
  protected readonly options = signal<ReadonlyMap<string, PaintingSystemFilterOption>>(new Map());
  /**
   * Goes into the result as well as into the filtering. The ids stand in the order in which their
   * filters were first set.
   */
  private readonly optionIds = computed(() => [...this.options().values()].map(({ id }) => id!));
  protected readonly filters = computed(() => this.offer.value()?.filters ?? []);
  /** Those that have every chosen option. */
  protected readonly shown = computed(() => {
    // Before the first read has delivered, `optionsOf` is undefined, but then `systems` is empty
    // too and the callback below, which relies on it, does not run.
    const { systems = [], optionsOf } = this.offer.value() ?? {};
    const chosen = this.optionIds();
    if (this.isUnfiltered()) return [];
    // With options 8 and 12 chosen, a system having 8, 12 and 15 stays and one having only 8 drops
    // out, as does one without an entry. Where there are no filters, nothing is chosen and `every`
    // on an empty list lets all systems through.
    return systems.filter(({ id }) => chosen.every((option) => optionsOf!.get(id!)?.includes(option)));
  });
  /**
   * False where there are no filters at all, else a building part without them would never show a
   * system.
   */
  protected readonly isUnfiltered = computed(() => this.filters().length > 0 && !this.options().size);

  protected choose(system: PaintingSystem): void {
    this.close({ system, filterOptions: this.optionIds() });
  }

  /** Going back from the options leaves the filter as it was, once the user has said so. */
  protected async narrow(filter: string, options: PaintingSystemFilterOption[]): Promise<void> {
    // A filter option without a name is still offered, with an empty text.
    const offered = options.map((value) => ({ value, text: value.name ?? '' }));
    const selection = [this.options().get(filter)];
    // Without a choice the user is asked: a yes opens the same options again, a no ends the loop
    // with the map untouched. The selection was taken before the loop, so each round marks the
    // same option.
    do {
      const chosen = await this.choices.choose(offered, { title: filter, plain: true, selection });
      if (chosen) return this.set(filter, chosen[0] as PaintingSystemFilterOption);
    } while (await this.confirm.askFor('paintingSystem.message.dialog.selectPaintingSystemFilterOption'));
  }

  /**
   * One option at most per filter: a new one takes the place of the former, and undefined removes
   * the entry, so that the filter no longer narrows the list.
   */
  protected set(filter: string, option: PaintingSystemFilterOption | undefined): void {
    // The map is copied because a signal compares by identity: changing the old one in place would
    // leave the list and the fields as they are.
    this.options.update((before) => {
      const options = new Map(before);
      if (option) options.set(filter, option);
      else options.delete(filter);
      return options;
    });
  }

  private async read(buildingPartId: number) {
    const systems = await this.catalogue.getPaintingSystems(buildingPartId);
    // The systems have to be there first, as their ids are needed to ask for the options; the two
    // remaining reads do not depend on each other and run together.
    const [groups, optionsOf] = await Promise.all([
      this.filterOptions.getPSFilterOptionsGroupedByFilterGroup(),
      this.filterOptions.getOptionsOfPaintingSystems(systems.map(({ id }) => id!)),
    ]);
    // Where no system has an option, every one of them would hide all systems.
    const isFiltered = this.mayFilter && optionsOf.size > 0;
    // Each entry of the groups, a name with its options, becomes one field of the template.
    const filters = isFiltered ? [...groups].map(([name, options]) => ({ name, options })) : [];
    return { systems, optionsOf, filters };
  }
}
