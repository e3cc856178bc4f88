import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { NoticesService } from '../core/notices.service';

/** What went wrong and what the support needs to know. A notice stays until the user closes it. */
@Component({
  selector: 'app-error-notices',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `@for (notice of notices.errors(); track notice) {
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
      <button type="button" (click)="notice.dismiss()">OK</button>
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
  protected readonly notices = inject(NoticesService);
}
