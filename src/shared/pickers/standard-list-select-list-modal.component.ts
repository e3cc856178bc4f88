/*
 * Lets the user pick one item of a standard list, whose type the caller sets. `standardListQuery`
 * turns the inputs into the query of the paged list, and `shownAs` adds a search over the words on
 * screen where these differ from the stored ones. A tapped row goes straight to `close` and is the
 * result.
 */
import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import type { StandardListItem } from '../../database/entities/system/standard-list-item';
import type { WhereQuery, WhereRule } from '../../database/where-query';
import type { StandardListName } from '../../services/system/standard-list-names';
import { StandardListService } from '../../services/system/standard-list.service';
import { nameColumn } from '../lists/list-column';
import { pagedList } from '../lists/paged-list';
import { ListItemWords } from '../pipes/list-item-words';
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

  /**
   * Has to stand above `list`, whose initialiser reads it at once.
   */
  private readonly service = inject(StandardListService);
  private readonly words = inject(ListItemWords);

  protected readonly columns = nameColumn<StandardListItem>(({ value }) => value);
  protected readonly list = pagedList({
    service: this.service,
    // Read inside a function because `type` is a required input, which throws when it is read
    // before it is set.
    where: () => standardListQuery(this.type(), this.showUuids()),
    searchColumns: ['value', 'id'],
    search: (term) => this.shownAs(term),
  });

  /** In other languages than the back end's a user types what he sees, which no column holds. */
  private async shownAs(term: string): Promise<WhereRule | undefined> {
    if (this.words.isTheirs()) return undefined;
    const items = await this.service.findLocalStdListP(this.type());
    // The line break keeps a term from matching across both parts: for "Oil" with id 12, "oil" and
    // "12" are found, "l12" is not.
    const isFound = (item: StandardListItem) =>
      `${this.words.in(item).value}\n${item.id}`.toLocaleLowerCase().includes(term.toLocaleLowerCase());
    // When nothing matches, this is a rule with an empty list, which differs from the undefined
    // above that adds no rule.
    return { property: 'uuid', operator: 'in', value: items.filter(isFound).map(({ uuid }) => uuid), type: 'string' };
  }
}

function standardListQuery(type: StandardListName, uuids: string[] | undefined): WhereQuery {
  const rules: WhereRule[] = [{ property: 'type', operator: '=', value: type }];
  // An empty array still adds the rule; only undefined leaves the whole list open.
  if (uuids) rules.push({ property: 'uuid', operator: 'in', value: uuids, type: 'string' });
  return { condition: 'AND', rules, orderBy: { sort: 'id' } };
}
