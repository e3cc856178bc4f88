import type { Locator, Page } from '@playwright/test';
import { RecordPage } from './record-page';

/** A visit of Pellix SFA. */
export class VisitPage extends RecordPage {
  constructor(private readonly page: Page) {
    super(page, 'app-page-visit-detail');
  }

  /** Opens one of today's visits from the home screen by its time. */
  async open(time: string): Promise<void> {
    await this.page.locator('app-agenda-today app-row').filter({ hasText: time }).getByRole('link').first().click();
  }

  button(name: string): Locator {
    return this.sheet.getByRole('button', { name, exact: true });
  }

  get uuid(): string {
    return new URL(this.page.url()).pathname.split('/').at(-1)!;
  }
}
