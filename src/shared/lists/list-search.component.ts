import { ChangeDetectionStrategy, Component, input, output, viewChild, type OnInit } from '@angular/core';
import { SearchFieldComponent } from '../ui/search-field.component';
import type { PagedList } from './paged-list';

/** Searches a list when the user pauses, or at once with Enter. */
@Component({
  selector: 'app-list-search',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [SearchFieldComponent],
  template: `<app-search-field [hint]="hint()" [value]="startTerm" (typed)="search($event)" />`,
})
export class ListSearchComponent<Row extends object> implements OnInit {
  readonly list = input.required<PagedList<Row>>();
  /** A translation key. */
  readonly hint = input('forms.placeholders.search');
  readonly searched = output<void>();

  private readonly field = viewChild.required(SearchFieldComponent);

  /** Only at the start: a later term of the list would overwrite what is being typed. */
  protected startTerm = '';

  ngOnInit(): void {
    this.startTerm = this.list().term();
  }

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
