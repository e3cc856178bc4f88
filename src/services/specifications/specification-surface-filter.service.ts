/*
 * Keeps the filter rows of the surfaces in step with the back end through the inherited service.
 * Its own part is in sending: when a row gets another uuid, the local row is renamed to match.
 */
import { Injectable } from '@angular/core';
import { write } from '../../database/connection';
import { SpecificationSurfaceFilter } from '../../database/entities/specifications/specification-surface-filter';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';
import type { RemoteRows } from '../../sync/row-push';
import { underFreeUuid } from './new-rows';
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

  protected override remoteRows(): RemoteRows {
    // Should a local row already hold the new uuid, OR REPLACE removes that row instead of failing
    // on a unique key. The new uuid is bound first, the old one second.
    const sql = 'UPDATE OR REPLACE specification_surface_filters SET uuid = ? WHERE uuid = ?';
    return underFreeUuid(super.remoteRows(), (uuid, renewed) =>
      write(this.databaseService, [{ sql, values: [renewed, uuid] }]),
    );
  }
}
