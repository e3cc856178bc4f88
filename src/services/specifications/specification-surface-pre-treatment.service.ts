import { Injectable } from '@angular/core';
import type { SpecificationSurface } from '../../database/entities/specifications/specification-surface';
import { SpecificationSurfacePreTreatment } from '../../database/entities/specifications/specification-surface-pre-treatment';
import { joinById } from '../../database/where-query';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { byCodeAndName } from './by-code-and-name';
import { LOCAL_SURFACES } from './surface-parents';

const PRE_TREATMENT = joinById('pre_treatments', ['pre_treatment']);
const codeOf = ({ pre_treatment_code: code, name }: SpecificationSurfacePreTreatment) => ({ code, name });

/** By weight, then by code and name. */
export const inOrder = (a: SpecificationSurfacePreTreatment, b: SpecificationSurfacePreTreatment): number =>
  (a.weight ?? 0) - (b.weight ?? 0) || byCodeAndName(codeOf(a), codeOf(b));

/** The pre-treatments chosen for the surfaces, with texts of their own. */
@Injectable({ providedIn: 'root' })
export class SpecificationSurfacePreTreatmentService extends BaseRemoteModelService<SpecificationSurfacePreTreatment> {
  readonly modelType = SpecificationSurfacePreTreatment;
  readonly tableAlias = 'surface_pre_treatment';
  readonly modelApiPath = 'surface-pre-treatments';
  readonly modelStorageKey = 'surface-pre-treatment';

  protected override parents() {
    return LOCAL_SURFACES;
  }

  /** Those of some surfaces that the catalogue still has, in their order. */
  async getSpecificationSurfacePreTreatments(surfaceUuids: string[]): Promise<SpecificationSurfacePreTreatment[]> {
    const live = ['deleted_at', 'pre_treatment.deleted_at'].map((property) => ({
      property,
      operator: '=',
      value: null,
    }));
    const rules = [
      ...live,
      { property: 'pre_treatment.id', operator: '!=', value: null },
      { property: 'specification_surface_uuid', operator: 'in', type: 'string' as const, value: surfaceUuids },
    ];
    const found = await this.findLocalWhereP({ condition: 'AND', rules }, PRE_TREATMENT);
    return found.sort(inOrder);
  }

  /** Gives each surface its `preTreatments`. */
  async attachSpecificationSurfacesPreTreatments(surfaces: SpecificationSurface[]): Promise<SpecificationSurface[]> {
    const found = await this.getSpecificationSurfacePreTreatments(surfaces.map(({ uuid }) => uuid));
    for (const surface of surfaces) {
      surface.preTreatments = found.filter((each) => each.specification_surface_uuid === surface.uuid);
    }
    return surfaces;
  }
}
