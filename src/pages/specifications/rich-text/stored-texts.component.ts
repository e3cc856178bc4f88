/*
 * Narrows `names` down to those that the editor reports as overtaken, and offers the stored value
 * of each. Taking one merges it into the editor as if it were an edit of that single field, so the
 * other edits stay.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { plainText } from '../../../services/specifications/section.service';
import { StoredValueComponent } from '../../../shared/pages/stored-value.component';

interface EditedTexts<Values> {
  storedRecord?: () => Values | undefined;
  overtaken?: () => ReadonlySet<string>;
  merge(values: object): void;
}

/** Below an edited text: what is stored by now, where a colleague or another device has changed it meanwhile. */
@Component({
  selector: 'app-stored-texts',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [StoredValueComponent],
  template: `@for (stored of overtaken(); track stored.name) {
    <app-stored-value [text]="stored.text" (taken)="editor().merge(stored.values)" />
  }`,
})
export class StoredTextsComponent<Values extends object> {
  readonly editor = input.required<EditedTexts<Values>>();
  readonly names = input.required<(keyof Values & string)[]>();

  protected readonly overtaken = computed(() => {
    const { overtaken, storedRecord } = this.editor();
    return this.names()
      .filter((name) => overtaken?.().has(name))
      .map((name) => {
        // A missing record or value becomes null, and taking it merges that null. `plainText` is
        // for display only: the mark-up goes into `values` unchanged.
        const value = (storedRecord?.()?.[name] ?? null) as string | null;
        return { name, text: plainText(value), values: { [name]: value } };
      });
  });
}
