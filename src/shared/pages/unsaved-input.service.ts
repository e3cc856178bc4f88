import { computed, Injectable, signal, type DestroyRef, type Signal } from '@angular/core';
import type { UrlTree } from '@angular/router';

/** What may hold something that its user has typed and not saved. */
export interface OpenForm {
  readonly isChanged: Signal<boolean>;
  readonly isSaving: Signal<boolean>;
  /** Ends a save that still waits for something, such as the position of the device. One that writes goes on. */
  giveUp?(): void;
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
  private readonly lastWork = new Set<() => Promise<unknown>>();
  private readonly lastWords = new Set<() => void>();

  readonly forms = this.open.asReadonly();
  readonly exists = computed(() => this.open().some((form) => form.isChanged()));

  /** Call it where the form is made; it is forgotten with its screen. */
  watch(form: OpenForm, destroyed: DestroyRef): void {
    this.open.update((forms) => [...forms, form]);
    destroyed.onDestroy(() => this.open.update((forms) => forms.filter((other) => other !== form)));
  }

  /** Runs `work` whenever the app is put aside and what was typed is saved, for as long as the screen exists. */
  whenPutAside(work: () => Promise<unknown>, destroyed: DestroyRef): void {
    this.lastWork.add(work);
    destroyed.onDestroy(() => this.lastWork.delete(work));
  }

  /** Call it when the app may end without leaving its screen: in the background of a phone, or at a logout. */
  async putAside(): Promise<void> {
    for (const form of this.open()) if (form.isChanged()) await form.leave?.();
    for (const work of this.lastWork) await work();
  }

  /**
   * Runs `work`, which cannot wait for anything, before the page is loaded anew because nothing can be saved in it, and once
   * more when it goes.
   */
  whenPageIsLost(work: () => void, destroyed: DestroyRef): void {
    this.lastWords.add(work);
    destroyed.onDestroy(() => this.lastWords.delete(work));
  }

  leaveToNextPage(): void {
    for (const work of this.lastWords) work();
  }
}
