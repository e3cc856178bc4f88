import { ChangeDetectionStrategy, Component, input, output, viewChild, type OnInit } from '@angular/core';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { TranslatePipe } from '@ngx-translate/core';
import type { PagedList } from './paged-list';

/** Searches a list when the user pauses, or at once with Enter. */
@Component({
  selector: 'app-list-search',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonSearchbar, TranslatePipe],
  template: `<ion-searchbar
    [debounce]="250"
    [placeholder]="hint() | translate"
    [value]="startTerm"
    (ionInput)="search($event.detail.value)"
    (ionChange)="search($event.detail.value)"
  />`,
})
export class ListSearchComponent<Row extends object> implements OnInit {
  readonly list = input.required<PagedList<Row>>();
  /** A translation key. */
  readonly hint = input('forms.placeholders.search');
  readonly searched = output<void>();

  private readonly field = viewChild.required(IonSearchbar);

  /** Only at the start: a later term of the list would overwrite what is being typed. */
  protected startTerm = '';

  ngOnInit(): void {
    this.startTerm = this.list().term();
  }

  /** Empties the field and shows the whole list. */
  clear(): void {
    this.field().value = '';
    void this.search('');
  }

  protected async search(value: string | null | undefined): Promise<void> {
    const term = value ?? '';
    if (term === this.list().term()) return;
    await this.list().search(term);
    this.searched.emit();
  }
}
