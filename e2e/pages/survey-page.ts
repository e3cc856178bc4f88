/*
 * Answers a survey, with each step starting from the question that contains a given text. That
 * text must fit one question only, since Playwright refuses to act on several matches. Choices
 * made in a dialog are sought from the page, as it opens outside the sheet.
 */
import { expect, type Locator, type Page } from '@playwright/test';

/** The questions of a survey, each found by its text. */
export class SurveyPage {
  readonly sheet: Locator;

  constructor(private readonly page: Page) {
    this.sheet = page.locator('page-survey-answer');
  }

  question(text: string): Locator {
    return this.sheet.locator('app-survey-question').filter({ hasText: text });
  }

  async type(question: string, text: string): Promise<void> {
    await this.question(question).getByRole('textbox').fill(text);
  }

  async tick(question: string, ...options: string[]): Promise<void> {
    for (const name of options) {
      // A question offers its options either as radio buttons or as checkboxes, and this finds
      // whichever is there. Only the radio name has to match in full.
      const option = this.question(question)
        .getByRole('radio', { name, exact: true })
        .or(this.question(question).getByRole('checkbox', { name }));
      await option.click();
      await expect(option).toBeChecked();
    }
  }

  /** Chooses in the dialog that a field opens. */
  async choose(question: string, field: string, choice: string): Promise<void> {
    await this.question(question).getByRole('button', { name: field }).click();
    await this.page.locator('ion-modal').getByRole('button', { name: choice, exact: true }).click();
    // The locator above takes any modal on the page, so a next choice must not begin while this
    // one remains.
    await expect(this.page.locator('ion-modal')).toHaveCount(0);
  }

  async finalize(): Promise<void> {
    await this.sheet.getByRole('button', { name: 'Finalize' }).click();
    await this.page.locator('app-confirm-dialog').getByRole('button', { name: 'OK' }).click();
  }
}
