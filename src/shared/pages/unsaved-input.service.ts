import { computed, Injectable, signal, type DestroyRef, type Signal } from '@angular/core';

/** What may hold something that its user has typed and not saved. */
export interface OpenForm {
  readonly isChanged: Signal<boolean>;
  readonly isSaving: Signal<boolean>;
  /** Throws the input away. */
  cancel(): void;
}

/** Knows the open forms. */
@Injectable({ providedIn: 'root' })
export class UnsavedInputService {
  private readonly forms = signal<readonly OpenForm[]>([]);

  readonly exists = computed(() => this.forms().some((form) => form.isChanged()));
  readonly isSaving = computed(() => this.forms().some((form) => form.isSaving()));

  /** Call it where the form is made; it is forgotten with its screen. */
  watch(form: OpenForm, destroyed: DestroyRef): void {
    this.forms.update((forms) => [...forms, form]);
    destroyed.onDestroy(() => this.forms.update((forms) => forms.filter((other) => other !== form)));
  }

  discard(): void {
    for (const form of this.forms()) if (form.isChanged()) form.cancel();
  }
}
