import { computed, Injectable, signal, type DestroyRef, type Signal } from '@angular/core';
import type { UrlTree } from '@angular/router';
import { Subject } from 'rxjs';

/** What may hold something that its user has typed and not saved. */
export interface OpenForm {
  readonly isChanged: Signal<boolean>;
  readonly isSaving: Signal<boolean>;
  /** Throws the input away. */
  cancel(): void;
  /** Whether the form lives on at this address, as one that several tabs share: see `betweenTabs`. */
  survives?(address: UrlTree): boolean;
  /** Saves what was typed when the screen is left. Only what is still not saved then is asked about. */
  leave?(): Promise<unknown>;
  /** The texts of the question before input is thrown away, as `ConfirmService.askFor` takes them. */
  readonly question?: string;
}

/** Knows the open forms. */
@Injectable({ providedIn: 'root' })
export class UnsavedInputService {
  private readonly open = signal<readonly OpenForm[]>([]);
  private readonly aside = new Subject<void>();

  readonly forms = this.open.asReadonly();
  readonly exists = computed(() => this.open().some((form) => form.isChanged()));
  /** The app was put aside, and what is saved when its screen is left is saved by now. */
  readonly putAside$ = this.aside.asObservable();

  /** Call it where the form is made; it is forgotten with its screen. */
  watch(form: OpenForm, destroyed: DestroyRef): void {
    this.open.update((forms) => [...forms, form]);
    destroyed.onDestroy(() => this.open.update((forms) => forms.filter((other) => other !== form)));
  }

  /** Call it when the app goes to the background: a phone may end it there without another word. */
  async putAside(): Promise<void> {
    for (const form of this.open()) if (form.isChanged()) await form.leave?.();
    this.aside.next();
  }
}
