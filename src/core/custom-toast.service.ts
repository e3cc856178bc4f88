import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';

export interface CustomToastButton {
  /** A translation key. */
  label: string;
  onClickFunction: () => unknown;
}

export interface CustomToast {
  message: string;
  /** Name of a theme colour. */
  color: string;
  /** Milliseconds. */
  duration: number;
  showDefaultButton: boolean;
  buttons?: CustomToastButton[];
}

/** What a caller gives; the rest takes its default. */
export type CustomToastOptions = { message: string } & { [Field in keyof CustomToast]?: CustomToast[Field] | null };

/** Short notices. The root screen draws them; one that comes before it listens is not shown. */
@Injectable({ providedIn: 'root' })
export class CustomToastService {
  private readonly toasts = new Subject<CustomToast>();
  readonly activeToasts$ = this.toasts.asObservable();

  createToast({ message, color, duration, buttons, showDefaultButton }: CustomToastOptions): void {
    this.toasts.next({
      message,
      color: color || 'success',
      duration: duration || 5000,
      showDefaultButton: showDefaultButton ?? true,
      ...(buttons ? { buttons } : {}),
    });
  }
}
