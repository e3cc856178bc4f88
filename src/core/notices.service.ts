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
  /** What could not be done, such as the form that was saved. */
  place: unknown;
  /** Of this error, and of the earlier ones at the same place whose notices it replaced. */
  logIds: string[];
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

  /** Takes the place of the `earlier` notice, if that is still open. */
  showError(notice: Omit<ErrorNotice, 'dismiss'>, earlier?: ErrorNotice): ErrorNotice {
    return open(this.openErrors, notice, earlier);
  }

  /** Removes the notices of errors that have been put right, by their `key` or `place`. */
  endErrors(causes: readonly unknown[]): void {
    this.openErrors.update((notices) =>
      notices.filter(({ key, place }) => !causes.includes(key) && !causes.includes(place)),
    );
  }

  showLoading(message: string): LoadingIndicator {
    return open(this.openLoading, { message });
  }
}

function open<Notice extends { dismiss(): void }>(
  list: WritableSignal<Notice[]>,
  content: Omit<Notice, 'dismiss'>,
  earlier?: Notice,
) {
  const notice = {
    ...content,
    dismiss: () => list.update((notices) => notices.filter((other) => other !== notice)),
  } as Notice;
  list.update((notices) => {
    const place = notices.findIndex((other) => other === earlier);
    return place < 0 ? [...notices, notice] : notices.with(place, notice);
  });
  return notice;
}
