import { Injectable, signal, type WritableSignal } from '@angular/core';

export interface LoadingIndicator {
  /** A translation key. */
  message: string;
  /** Closes this indicator and no other. */
  dismiss(): void;
}

export interface ErrorNotice {
  /** The translation key of the heading. */
  key: string;
  heading: string;
  lines: { label: string; value: string }[];
  dismiss(): void;
}

/** What stands over the screens until it is closed. The root screen draws it. */
@Injectable({ providedIn: 'root' })
export class NoticesService {
  private readonly openErrors = signal<ErrorNotice[]>([]);
  private readonly openLoading = signal<LoadingIndicator[]>([]);
  readonly errors = this.openErrors.asReadonly();
  readonly loading = this.openLoading.asReadonly();

  showError(notice: Omit<ErrorNotice, 'dismiss'>): ErrorNotice {
    return open(this.openErrors, notice);
  }

  /** Removes what was told about something that has come right since. */
  endErrors(...keys: string[]): void {
    this.openErrors.update((notices) => notices.filter(({ key }) => !keys.includes(key)));
  }

  showLoading(message: string): LoadingIndicator {
    return open(this.openLoading, { message });
  }
}

function open<Notice extends { dismiss(): void }>(list: WritableSignal<Notice[]>, content: Omit<Notice, 'dismiss'>) {
  const notice = {
    ...content,
    dismiss: () => list.update((notices) => notices.filter((other) => other !== notice)),
  } as Notice;
  list.update((notices) => [...notices, notice]);
  return notice;
}
