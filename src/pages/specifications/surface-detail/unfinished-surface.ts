import { effect, inject, untracked } from '@angular/core';
import type { SpecificationSurface } from '../../../database/entities/specifications/specification-surface';
import { SpecificationSurfaceService } from '../../../services/specifications/specification-surface.service';
import { ConfirmService } from '../../../shared/ui/confirm.service';

/**
 * Keeps a new surface while it is written, one for each building part: an app that is closed gives no other chance.
 * `current` is the new surface, with what was chosen for it, until it is saved. For field initialisers.
 */
export class UnfinishedSurface {
  private readonly confirm = inject(ConfirmService);
  private readonly surfaces = inject(SpecificationSurfaceService);
  private isKept = false;

  constructor(current: () => SpecificationSurface | undefined) {
    effect(() => {
      const surface = current();
      untracked(() => surface && void this.keep(surface));
    });
  }

  /** The one that was begun for this building part, if the user wants to go on with it. */
  async resume(specification_building_part_uuid: string): Promise<SpecificationSurface | undefined> {
    const part = { specification_building_part_uuid };
    const surface = await this.surfaces.getTemporarySurface(part);
    if (!surface) return undefined;
    // The app may have been closed between saving it and forgetting it here.
    const isSaved = !!(await this.surfaces.findOneLocalP({ uuid: surface.uuid }));
    const isWanted = !isSaved && (await this.confirm.askEither('surfaces.message.dialog.backToSurfacesPage'));
    if (isWanted) return surface;
    // Who went back without an answer is asked again.
    if (isWanted === false) await this.surfaces.removeTemporarySurface(part);
    return undefined;
  }

  async forget(surface: SpecificationSurface): Promise<void> {
    this.isKept = false;
    await this.surfaces.removeTemporarySurface(surface);
  }

  private async keep(surface: SpecificationSurface): Promise<void> {
    const { name, comments, painting_system_id, alternative_painting_system_id, preTreatments } = surface;
    if (name || comments || painting_system_id || alternative_painting_system_id || preTreatments?.length) {
      this.isKept = true;
      await this.surfaces.storeTemporarySurface(surface);
    } else if (this.isKept) {
      await this.forget(surface);
    }
  }
}
