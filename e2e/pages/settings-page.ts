/*
 * Works the settings screen, whose parts are found by their component rather than by their text,
 * so that they are still found after the language has changed. The methods end with their last
 * click and wait for no result, which is left to the caller.
 */
import type { Locator, Page } from '@playwright/test';

export class SettingsPage {
  readonly latestSyncDate: Locator;
  readonly language: Locator;
  readonly submission: Locator;

  constructor(private readonly page: Page) {
    this.language = page.locator('app-language').getByRole('button');
    this.latestSyncDate = page.locator('app-latest-sync-date').getByRole('button');
    this.submission = page.locator('app-submit-database').getByRole('button');
  }

  /** By the language's own name. */
  async chooseLanguage(name: string): Promise<void> {
    await this.language.click();
    await this.page.getByRole('radio', { name }).click();
  }

  async submitDatabase(title: string): Promise<void> {
    await this.submission.click();
    const form = this.page.locator('app-submit-database-modal');
    await form.getByRole('textbox').first().fill(title);
    await form.getByRole('button', { name: 'Submit' }).click();
  }

  async resetUserData(): Promise<void> {
    await this.page.locator('app-reset-data').getByRole('button').click();
    // Takes the last button for the one that confirms, whatever its text.
    await this.page.locator('app-confirm-dialog').getByRole('button').last().click();
  }
}
