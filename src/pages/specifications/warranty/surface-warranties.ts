import { computed, inject, signal } from '@angular/core';
import { UtilityService } from '../../../core/utility.service';
import type { SpecificationSurface } from '../../../database/entities/specifications/specification-surface';
import { SavedRecordsService } from '../../../jobs/saved-records.service';
import { PaintingSystemService } from '../../../services/specifications/painting-system.service';
import { SpecificationSurfaceService } from '../../../services/specifications/specification-surface.service';
import { liveRead } from '../../../shared/lists/live-read';
import { OpenSpecification } from '../open-specification';

const HIGHER = 'warranty.message.info.higherWarranty';

/** How many years of warranty the surfaces of the open specification get. Their painting systems propose them. */
export class SurfaceWarranties {
  private readonly open = inject(OpenSpecification);
  private readonly paintingSystems = inject(PaintingSystemService);
  private readonly savedRecords = inject(SavedRecordsService);
  private readonly surfaces = inject(SpecificationSurfaceService);
  private readonly utility = inject(UtilityService);

  private readonly id = computed(() => this.open.specification()?.id);
  /** By the uuid of the surface, until what is read says the same. */
  private readonly chosen = signal<ReadonlyMap<string, number>>(new Map());

  readonly stored = liveRead({
    read: async () => {
      const id = this.id();
      // The specification itself is still being read.
      if (id === undefined) return null;
      const parts = id ? await this.surfaces.getSpecificationBuildingPartSurfaces(id) : [];
      const value = [...new Set(parts.flatMap(({ surfaces }) => surfaces.map((each) => each.painting_system_id)))];
      const rules = [{ property: 'id', operator: 'in', value }];
      const systems = await this.paintingSystems.findLocalWhereP({ condition: 'AND', rules });
      return { parts, proposed: new Map(systems.map(({ id, warranty }) => [id, warranty ?? 0])) };
    },
    isReady: this.open.isRead,
    tables: ['building_parts', 'specification_building_part', 'specification_surfaces', 'painting_systems'],
  });

  /** 0 is none. */
  years(surface: SpecificationSurface): number {
    return this.chosen().get(surface.uuid) ?? surface.warranty ?? this.proposed(surface);
  }

  /** Switched on, a surface gets the years that its painting system proposes, or else one. */
  async switch(surface: SpecificationSurface, isOn: boolean): Promise<void> {
    // The switch also reports when the screen itself has set it.
    if (isOn !== !!this.years(surface)) await this.set(surface, isOn ? this.proposed(surface) || 1 : 0);
  }

  /** Stored at once, also after the approval. */
  async set(surface: SpecificationSurface, warranty: number): Promise<void> {
    const { uuid } = surface;
    if (warranty > this.proposed(surface)) this.utility.presentI18nToast({ key: HIGHER, color: 'danger' });
    else this.utility.endNotices([HIGHER]);
    this.chosen.update((chosen) => new Map(chosen).set(uuid, warranty));
    try {
      await this.open.takeRequestBack();
      if (await this.surfaces.updateLocal(uuid, { warranty })) {
        this.surfaces.notifyUpdatedData([{ uuid }]);
        await this.savedRecords.send({ table: 'specification_surfaces', uuid }, 'at once');
      }
      await this.stored.reload();
      this.utility.endNotices([uuid]);
    } catch (error) {
      void this.utility.handleError(error, 'warranty', undefined, uuid);
    } finally {
      // A later choice waits for its own save.
      if (this.chosen().get(uuid) === warranty) {
        this.chosen.update((chosen) => new Map([...chosen].filter(([other]) => other !== uuid)));
      }
    }
  }

  private proposed({ painting_system_id }: SpecificationSurface): number {
    return this.stored.value()?.proposed.get(painting_system_id) ?? 0;
  }
}
