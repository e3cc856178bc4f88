import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { NoticesService, type ErrorNotice } from '../core/notices.service';

/** What went wrong and what the support needs to know. A notice stays until the user closes it. */
@Component({
  selector: 'app-error-notices',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `@for (notice of shown(); track notice) {
    <section role="alert">
      <div class="message">
        <h2>{{ notice.heading }}</h2>
        <p>
          @for (line of notice.lines; track line.label) {
            <span
              >{{ line.label }}: <strong>{{ line.value }}</strong></span
            >
          }
        </p>
      </div>
      <button type="button" (click)="dismiss(notice)">OK</button>
    </section>
  }`,
  styleUrl: './notice.scss',
  styles: `
    :host {
      display: contents;
    }
    h2 {
      margin: 0 0 6px;
      font-size: inherit;
      font-weight: 650;
      line-height: inherit;
    }
    p {
      margin: 0;
      font-size: 0.8125rem;
    }
    span {
      display: block;
    }
  `,
})
export class ErrorNoticesComponent {
  private readonly notices = inject(NoticesService);

  /** Of those in the same words the newest, as of ten photos that were not taken. It stands until all of them are. */
  protected readonly shown = computed(() => {
    const notices = this.notices.errors();
    return notices.filter(({ heading }, place) => !notices.slice(place + 1).some((later) => later.heading === heading));
  });

  protected dismiss({ heading }: ErrorNotice): void {
    for (const notice of this.notices.errors()) if (notice.heading === heading) notice.dismiss();
  }
}
