import { computed, DestroyRef, effect, ElementRef, inject, signal, untracked } from '@angular/core';
import { LoggerService } from '../../core/logger.service';
import { UtilityService } from '../../core/utility.service';
import { KeyValueStore } from '../../platform/key-value-store';
import { NextPage } from '../../platform/next-page';
import { AuthService } from '../../session/auth.service';
import { UnsavedInputService } from './unsaved-input.service';

/** Milliseconds without a change after which the input is kept. */
const PAUSE = 500;
const RESTORED = 'records.restored';

export interface KeptForm<Typed> {
  /** Names what is edited, the same each time the form is opened for it. Without a name nothing is kept. */
  name: () => string | undefined;
  isChanged: () => boolean;
  typed: () => Typed;
  /** Whether the form can take what was typed. */
  isReady: () => boolean;
  restore: (typed: Typed) => void | Promise<void>;
}

/**
 * Keeps what is typed and not saved yet, for the case that the system ends the app. It goes as soon as it is saved or
 * given up.
 */
export class KeptInput<Typed> {
  private readonly storage = inject(KeyValueStore);
  private readonly nextPage = inject(NextPage);
  private readonly logger = inject(LoggerService);
  private readonly utility = inject(UtilityService);
  /** Part of the storage key: several screens may edit the same record, each with other fields. */
  private readonly screen = inject<ElementRef<Element>>(ElementRef, { optional: true })?.nativeElement.localName ?? '';
  private readonly keys = `${inject(AuthService).loggedUser()?.username}.typed.${this.screen}.`;
  private readonly found = signal<Typed | undefined>(undefined);
  /** The storage key under which the input is kept; none while nothing is kept. */
  private key?: string;
  /** The user was told that his input is back. */
  private isTold = false;

  constructor(private readonly form: KeptForm<Typed>) {
    const [auth, destroyed] = [inject(AuthService), inject(DestroyRef)];
    effect((onCleanup) => {
      if (!form.isChanged()) return untracked(() => this.end());
      form.typed();
      const pause = setTimeout(() => void this.keep(), PAUSE);
      onCleanup(() => clearTimeout(pause));
    });
    effect(() => {
      const found = this.found();
      if (!found || !form.isReady()) return;
      this.found.set(undefined);
      void untracked(async () => {
        await form.restore(found);
        if (!form.isChanged()) return;
        this.isTold = true;
        this.utility.presentI18nToast({ key: RESTORED, color: 'warning' });
      });
    });
    const unsaved = inject(UnsavedInputService);
    unsaved.whenPutAside(() => this.keep(), destroyed);
    unsaved.whenPageIsLost(() => this.leave(), destroyed);
    // Whoever leaves the screen gives up his unsaved input, but not when it closes because his login has ended.
    destroyed.onDestroy(() => auth.loggedUser() && this.end());
  }

  /** Call it when the form shows a record: what was typed there when the app ended comes back. */
  async find(): Promise<void> {
    this.found.set(undefined);
    const name = this.form.name();
    if (!name) return;
    const key = this.keys + name;
    const found = this.nextPage.take<Typed>(key) ?? (await this.attempt(() => this.storage.get<Typed>(key)));
    if (!found || name !== this.form.name()) return;
    this.key ??= key;
    this.found.set(found);
  }

  private async keep(): Promise<void> {
    const name = this.form.name();
    if (!name || !this.form.isChanged()) return;
    const key = this.keys + name;
    // The name has changed, as that of a new record does with its first save: the entry under the old one has to go.
    if (key !== this.key) await this.drop();
    this.key = key;
    await this.attempt(() => this.storage.set(key, this.form.typed()));
  }

  private leave(): void {
    const name = this.form.name();
    if (!name || !this.form.isChanged()) return;
    void this.attempt(async () => this.nextPage.leave(this.keys + name, this.form.typed()));
  }

  /** Nothing is left that could be saved. Another form may have input of its own. */
  private end(): void {
    if (this.isTold) this.utility.endNotices([RESTORED]);
    this.isTold = false;
    void this.drop();
  }

  private async drop(): Promise<void> {
    const { key } = this;
    this.key = undefined;
    if (key) await this.attempt(() => this.storage.remove(key));
  }

  /** A failure of the storage is only logged: the form works without kept input. */
  private async attempt<Result>(work: () => Promise<Result>): Promise<Result | undefined> {
    try {
      return await work();
    } catch (error) {
      void this.logger.warn('Typed input cannot be kept.', { section: 'kept-input', error: String(error) });
      return undefined;
    }
  }
}

/** For a form that knows by its name what it edits: what was typed there when the app ended comes back by itself. */
export function keepInput<Typed>(form: KeptForm<Typed>): void {
  const kept = new KeptInput(form);
  // What the name is made of may be read again, as after a save. The form is still the same then.
  const name = computed(form.name);
  effect(() => {
    name();
    untracked(() => void kept.find());
  });
}
