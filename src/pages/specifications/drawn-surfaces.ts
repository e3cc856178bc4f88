import { computed } from '@angular/core';
import type { BuildingPartWithSurfaces } from '../../services/specifications/specification-surface.service';
import { drawnInBatches } from '../../shared/lists/drawn-in-batches';

/** Building parts with their surfaces, of which there may be hundreds: they are drawn some at a time. */
export function drawnSurfaces(parts: () => readonly BuildingPartWithSurfaces[] | null | undefined) {
  const drawn = drawnInBatches(() => parts()?.flatMap(({ surfaces }) => surfaces) ?? []);
  return computed(() => {
    const among = new Set(drawn());
    return parts()?.map(({ uuid, building_part_name, surfaces }) => ({
      ...{ uuid, name: building_part_name ?? '', isEmpty: !surfaces.length },
      surfaces: surfaces.filter((surface) => among.has(surface)),
    }));
  });
}
