import { expect, type Locator, type Page } from '@playwright/test';

/** Stands over every screen until the working day of the user has begun. */
export class WorkdayWindow {
  readonly window: Locator;

  constructor(page: Page) {
    this.window = page.locator('app-workday-information-modal');
  }

  async begin(mileage: string): Promise<void> {
    await this.window.getByRole('textbox', { name: 'Start mileage' }).fill(mileage);
    await this.window.getByRole('button', { name: 'Confirm' }).click();
    await expect(this.window).toBeHidden();
  }
}
