import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { StandardListItem } from '../../database/entities/system/standard-list-item';
import type { WhereQuery, WhereRule } from '../../database/where-query';
import type { StandardListName } from '../../services/system/standard-list-names';
import { StandardListService } from '../../services/system/standard-list.service';
import { nameColumn } from '../lists/list-column';
import { pagedList } from '../lists/paged-list';
import { ListModalComponent } from './list-modal.component';
import { closeOwnModal } from './own-modal';

@Component({
  selector: 'page-standard-list-select-list-modal',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ListModalComponent],
  template: `<app-list-modal [title]="title()" [list]="list" [columns]="columns" [open]="close" (closed)="close()" />`,
})
export class StandardListSelectListModal {
  readonly type = input.required<StandardListName>();
  /** A translation key. */
  readonly title = input('');
  /** The only items to choose from, where the caller narrows them. */
  readonly showUuids = input<string[]>();
  readonly close = closeOwnModal<StandardListItem>();

  protected readonly columns = nameColumn<StandardListItem>(({ value }) => value);
  protected readonly list = pagedList({
    service: inject(StandardListService),
    where: () => standardListQuery(this.type(), this.showUuids()),
    searchColumns: ['value', 'id'],
  });
}

function standardListQuery(type: StandardListName, uuids: string[] | undefined): WhereQuery {
  const rules: WhereRule[] = [{ property: 'type', operator: '=', value: type }];
  if (uuids) rules.push({ property: 'uuid', operator: 'in', value: uuids, type: 'string' });
  return { condition: 'AND', rules, orderBy: { sort: 'id' } };
}
