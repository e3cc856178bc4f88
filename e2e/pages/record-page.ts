import { expect, type Locator, type Page } from '@playwright/test';

/** A screen with the fields of one record, such as `page-contact-detail`. */
export class RecordPage {
  readonly sheet: Locator;

  constructor(page: Page, selector: string) {
    this.sheet = page.locator(selector);
  }

  /** The value that stands below a label. */
  field(label: string): Locator {
    return this.sheet.locator('app-field').filter({ has: this.sheet.page().getByText(label, { exact: true }) });
  }

  input(label: string): Locator {
    const name = { name: label, exact: true };
    return this.sheet.getByRole('textbox', name);
  }

  card(title: string): Locator {
    const heading = this.sheet.page().getByRole('heading', { name: title, exact: true });
    return this.sheet.locator('app-card').filter({ has: heading });
  }

  /** Begins a record of the related list in this card. */
  async add(title: string): Promise<void> {
    await this.card(title).getByRole('button', { name: 'Add' }).click();
  }

  async edit(): Promise<void> {
    await this.sheet.getByRole('button', { name: 'Edit', exact: true }).click();
  }

  /** Ends in view mode. */
  async save(): Promise<void> {
    await this.sheet.getByRole('button', { name: 'Save' }).click();
    await expect(this.sheet.getByRole('button', { name: 'Edit', exact: true })).toBeVisible();
  }
}
