import { Injectable } from '@angular/core';
import { RelationshipType } from '../../database/entities/accounts/relationship-type';
import { BaseRemoteModelService } from '../../sync/base-remote-model.service';

@Injectable({ providedIn: 'root' })
export class RelationshipTypeService extends BaseRemoteModelService<RelationshipType> {
  readonly modelType = RelationshipType;
  readonly tableAlias = 'relationship_types';
  readonly modelApiPath = 'relationship-types';
  readonly modelStorageKey = 'relationship-types';
  override readonly limit = 1000;
  override readonly appends = ['false'];
}
