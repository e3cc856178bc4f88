import { Injectable } from '@angular/core';
import { UnitType } from '../../database/entities/products/unit-type';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';

@Injectable({ providedIn: 'root' })
export class UnitTypeService extends BaseRemoteModelService<UnitType> {
  readonly modelType = UnitType;
  readonly tableAlias = 'unit_type';
  readonly modelApiPath = 'unit-types';
  readonly modelStorageKey = 'unit-types';
}
