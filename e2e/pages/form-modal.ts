import { expect, type Locator, type Page } from '@playwright/test';

/** A modal with a form, such as `page-new-case`. */
export class FormModal {
  readonly sheet: Locator;

  constructor(
    private readonly page: Page,
    selector: string,
  ) {
    this.sheet = page.locator(selector);
  }

  input(label: string): Locator {
    return this.sheet.getByLabel(label, { exact: true }).and(this.sheet.locator('input, textarea'));
  }

  /** Chooses by its text what a picker or a dialog offers, or its first row. */
  async choose(label: string, text?: string): Promise<void> {
    await this.sheet.locator('app-field').filter({ hasText: label }).getByRole('button').click();
    const dialog = this.page.locator('ion-modal').last();
    const offered = dialog.locator('app-choice-dialog .choices button, app-row button');
    await (text ? offered.filter({ hasText: text }) : offered).first().click();
    await expect(dialog.locator('app-choice-dialog, app-list-modal')).toBeHidden();
  }

  /** Takes the time that the wheels show. */
  async pickTime(label: string): Promise<void> {
    await this.sheet.locator('app-field').filter({ hasText: label }).getByRole('button').click();
    const dialog = this.page.locator('app-date-choice');
    await dialog.getByRole('button', { name: 'Select' }).click();
    await expect(dialog).toBeHidden();
  }

  /** Ends when the modal has closed. */
  async save(): Promise<void> {
    await this.sheet.getByRole('button', { name: 'Save' }).click();
    await expect(this.sheet).toBeHidden();
  }
}
