import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';

export interface CustomToastButton {
  /** A translation key. */
  label: string;
  onClickFunction: () => unknown;
}

export interface CustomToast {
  message: string;
  /** The translation key of the message, where it has one. */
  key?: string;
  /** Name of a theme colour. */
  color: string;
  /** Milliseconds. */
  duration: number;
  /** Until the user taps it away. For what he must not miss. */
  stays?: boolean;
  /** What it is about, such as the uuid of a record. */
  place?: unknown;
  showDefaultButton: boolean;
  buttons?: CustomToastButton[];
}

/** What a caller gives; the rest takes its default. */
export type CustomToastOptions = { message: string } & { [Field in keyof CustomToast]?: CustomToast[Field] | null };

/** Short notices. The root screen draws them; one that comes before it listens is not shown. */
@Injectable({ providedIn: 'root' })
export class CustomToastService {
  private readonly toasts = new Subject<CustomToast>();
  private readonly ended = new Subject<unknown>();
  readonly activeToasts$ = this.toasts.asObservable();
  readonly ended$ = this.ended.asObservable();

  /** Removes the notices that the user needs no longer, by their key or place. */
  end(cause: unknown): void {
    this.ended.next(cause);
  }

  createToast({ message, key, color, duration, stays, place, buttons, showDefaultButton }: CustomToastOptions): void {
    this.toasts.next({
      message,
      ...(key ? { key } : {}),
      color: color || 'success',
      duration: duration || 5000,
      ...(stays ? { stays } : {}),
      ...(place ? { place } : {}),
      showDefaultButton: showDefaultButton ?? true,
      ...(buttons ? { buttons } : {}),
    });
  }
}
