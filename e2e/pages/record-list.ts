import type { Locator, Page } from '@playwright/test';

/** A screen that is one list, such as `page-accounts`. */
export class RecordList {
  readonly rows: Locator;

  constructor(private readonly page: Page) {
    // The screens below stay alive, but hidden.
    this.rows = page.locator('app-paged-list app-row').filter({ visible: true });
  }

  row(text: string): Locator {
    return this.rows.filter({ hasText: text });
  }

  async search(term: string): Promise<void> {
    await this.page.getByRole('searchbox').filter({ visible: true }).fill(term);
  }

  async open(text: string): Promise<void> {
    await this.row(text).getByRole('button').first().click();
  }
}
