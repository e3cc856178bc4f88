import { inject, Injectable } from '@angular/core';
import type { SpecificationSurface } from '../../database/entities/specifications/specification-surface';
import type { PreTreatment } from '../../database/entities/specifications/pre-treatment';
import { SpecificationSurfacePreTreatment } from '../../database/entities/specifications/specification-surface-pre-treatment';
import { joinById, NOT_DELETED } from '../../database/where-query';
import type { RemoteRow } from '../../sync/remote-api.service';
import { byCodeAndName } from './by-code-and-name';
import { CatalogueCopyService, joined } from './catalogue-copy.service';
import { PreTreatmentService } from './pre-treatment.service';
import { freeUuid, sharedUuid } from './shared-uuid';
import { LOCAL_SURFACES } from './surface-parents';

const PRE_TREATMENT = joinById('pre_treatments', ['pre_treatment']);
const codeOf = ({ pre_treatment_code: code, name }: SpecificationSurfacePreTreatment) => ({ code, name });

/** What a chosen pre-treatment has of the catalogue's, until its author changes it. */
const copied = ({ name, description }: PreTreatment) => ({ name, description, weight: null });

/** By weight, then by code and name. */
export const inOrder = (a: SpecificationSurfacePreTreatment, b: SpecificationSurfacePreTreatment): number =>
  (a.weight ?? 0) - (b.weight ?? 0) || byCodeAndName(codeOf(a), codeOf(b));

/** The pre-treatments chosen for the surfaces, with texts of their own. */
@Injectable({ providedIn: 'root' })
export class SpecificationSurfacePreTreatmentService extends CatalogueCopyService<SpecificationSurfacePreTreatment> {
  private readonly catalogue = inject(PreTreatmentService);

  readonly modelType = SpecificationSurfacePreTreatment;
  readonly tableAlias = 'surface_pre_treatment';
  readonly modelApiPath = 'surface-pre-treatments';
  readonly modelStorageKey = 'surface-pre-treatment';

  protected override parents() {
    return LOCAL_SURFACES;
  }

  protected override async original(row: RemoteRow): Promise<RemoteRow> {
    const preTreatment = await this.catalogue.findOneLocalP({ id: row['pre_treatment_id'] as number });
    return preTreatment ? copied(preTreatment) : {};
  }

  /** A copy for a surface, which is the same on every device. It is not stored yet. */
  async copyFor(surface: string, preTreatment: PreTreatment): Promise<SpecificationSurfacePreTreatment> {
    const link = { specification_surface_uuid: surface, pre_treatment_id: preTreatment.id };
    const uuid = freeUuid(sharedUuid(surface, preTreatment.id!), await this.findLocalP(link));
    const { code: pre_treatment_code } = preTreatment;
    return new SpecificationSurfacePreTreatment({ uuid, ...link, ...copied(preTreatment), pre_treatment_code });
  }

  /**
   * New ones as they are to be stored. What another device has chosen may have come since they were: then its row gets
   * what was written here, or stays beside this one.
   */
  async toStore(
    specification_surface_uuid: string,
    copies: readonly SpecificationSurfacePreTreatment[],
  ): Promise<{ uuid: string }[]> {
    return Promise.all(
      copies.map(async (copy) => {
        const { pre_treatment_id, uuid } = copy;
        const known = await this.findLocalP({ specification_surface_uuid, pre_treatment_id });
        const there = known.find((row) => row.uuid === uuid);
        if (!there) return { ...copy, specification_surface_uuid };
        const whole = !there.deleted_at && joined({ ...copy }, { ...there }, await this.original({ ...copy }));
        return whole
          ? { uuid, name: whole['name'], description: whole['description'] }
          : { ...copy, specification_surface_uuid, uuid: freeUuid(uuid, known) };
      }),
    );
  }

  /** Those of some surfaces in their order. */
  async getSpecificationSurfacePreTreatments(surfaceUuids: string[]): Promise<SpecificationSurfacePreTreatment[]> {
    const rules = [
      NOT_DELETED,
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
