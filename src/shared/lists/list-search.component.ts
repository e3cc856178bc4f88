import { ChangeDetectionStrategy, Component, input, output, viewChild } from '@angular/core';
import { SearchFieldComponent } from '../ui/search-field.component';
import type { PagedList } from './paged-list';

/** Searches a list when the user pauses, or at once with Enter. */
@Component({
  selector: 'app-list-search',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [SearchFieldComponent],
  template: `<app-search-field [hint]="hint()" [value]="list().term()" (typed)="search($event)" />`,
})
export class ListSearchComponent<Row extends object> {
  readonly list = input.required<PagedList<Row>>();
  /** A translation key. */
  readonly hint = input('forms.placeholders.search');
  readonly searched = output<void>();

  private readonly field = viewChild.required(SearchFieldComponent);

  /** Empties the field and shows the whole list. */
  clear(): void {
    this.field().clear();
    void this.search('');
  }

  protected async search(term: string): Promise<void> {
    if (term === this.list().term()) return;
    await this.list().search(term);
    this.searched.emit();
  }
}
