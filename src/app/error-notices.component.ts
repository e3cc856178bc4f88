import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { NoticesService } from '../core/notices.service';

/** What went wrong and what the support needs to know. A notice stays until the user closes it. */
@Component({
  selector: 'app-error-notices',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `@for (notice of notices.errors(); track notice) {
    <section role="alert">
      <div>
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
  styles: `
    :host {
      display: contents;
    }
    section {
      display: flex;
      align-items: center;
      gap: 12px;
      box-sizing: border-box;
      width: 100%;
      max-width: 460px;
      padding: 14px 8px 14px 16px;
      border-radius: var(--radius);
      background: #c0392b;
      box-shadow: 0 6px 24px rgb(16 32 48 / 24%);
      color: #fff;
      pointer-events: auto;
    }
    div {
      flex: 1;
      min-width: 0;
    }
    h2 {
      margin: 0 0 6px;
      font-size: 0.9375rem;
      font-weight: 650;
      line-height: 1.35;
    }
    p {
      margin: 0;
      font-size: 0.8125rem;
      overflow-wrap: anywhere;
    }
    span {
      display: block;
    }
    button {
      min-width: 48px;
      min-height: 44px;
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      font-size: 0.9375rem;
      font-weight: 650;
    }
  `,
})
export class ErrorNoticesComponent {
  protected readonly notices = inject(NoticesService);
}
