import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  linkedSignal,
  output,
  untracked,
  viewChild,
} from '@angular/core';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { TranslateService } from '@ngx-translate/core';

/** Where a term is typed that finds something. It tells of the term when the user pauses, or at once with Enter. */
@Component({
  selector: 'app-search-field',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonSearchbar],
  template: `<ion-searchbar
    [debounce]="250"
    [placeholder]="hintText()"
    [value]="startTerm()"
    (ionInput)="tell($event.detail.value ?? '')"
    (ionChange)="tell($event.detail.value ?? '')"
  />`,
  styles: `
    :host {
      display: block;
      flex: 1;
    }
  `,
})
export class SearchFieldComponent {
  private readonly texts = inject(TranslateService);
  private readonly bar = viewChild.required<IonSearchbar, ElementRef<HTMLIonSearchbarElement>>(IonSearchbar, {
    read: ElementRef,
  });

  /** A translation key. */
  readonly hint = input('forms.placeholders.search');
  readonly value = input('');
  readonly typed = output<string>();

  /** A later term of the screen would overwrite what is being typed. */
  protected readonly startTerm = computed(() => untracked(this.value));
  /** The term that the screen knows: at first the one that it began with. */
  private readonly told = linkedSignal(() => this.startTerm());
  private readonly translatedHint = computed(() => this.texts.translate(this.hint()));
  protected readonly hintText = computed(() => this.translatedHint()() as string);
  private readonly clearText = this.texts.translate('buttons.clear');

  constructor() {
    // The UI kit names the field and its button in English.
    afterRenderEffect(() => {
      const [hint, clear] = [this.hintText(), this.clearText()];
      const { nativeElement } = this.bar();
      void nativeElement.getInputElement().then((field) => {
        field.setAttribute('aria-label', hint);
        nativeElement.querySelector('.searchbar-clear-button')?.setAttribute('aria-label', clear);
      });
    });
  }

  /** The keyboards of phones put a space behind each word that they suggest. */
  protected tell(typed: string): void {
    const term = typed.trim();
    if (term === this.told()) return;
    this.told.set(term);
    this.typed.emit(term);
  }

  /** Empties the field and says nothing. */
  clear(): void {
    this.told.set('');
    this.bar().nativeElement.value = '';
  }
}
