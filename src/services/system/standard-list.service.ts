import { Injectable } from '@angular/core';
import { BaseLocalModelService } from '../../database/base-local-model.service';
import { StandardListItem } from '../../database/entities/system/standard-list-item';

@Injectable({ providedIn: 'root' })
export class StandardListService extends BaseLocalModelService<StandardListItem> {
  readonly modelType = StandardListItem;
  readonly tableAlias = 'std_list_item';
}
