import { Injectable } from '@angular/core';
import { SpecificationSurfaceFilter } from '../../database/entities/specifications/specification-surface-filter';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import { LOCAL_SURFACES } from './surface-parents';

/** By which filter options the painting systems of the surfaces were found. */
@Injectable({ providedIn: 'root' })
export class SpecificationSurfaceFilterService extends BaseRemoteModelService<SpecificationSurfaceFilter> {
  readonly modelType = SpecificationSurfaceFilter;
  readonly tableAlias = 'specification_surface_filter';
  readonly modelApiPath = 'specification-surface-filters';
  readonly modelStorageKey = 'specification-surface-filter';

  protected override parents() {
    return LOCAL_SURFACES;
  }
}
