import { expect, type Locator, type Page } from '@playwright/test';

export const PASSWORD = 'demo1234';

export class LoginPage {
  readonly username: Locator;
  readonly password: Locator;
  readonly submit: Locator;

  constructor(private readonly page: Page) {
    this.username = page.getByRole('textbox', { name: 'Username' });
    this.password = page.getByRole('textbox', { name: 'Password' });
    this.submit = page.getByRole('button', { name: 'Login', exact: true });
  }

  /** In a browser the address chooses the edition, and the tab keeps it. */
  async open(edition: 'quorvane' | 'sfa' = 'quorvane'): Promise<void> {
    await this.page.goto(edition === 'sfa' ? '/?version=sfa' : '/');
    await expect(this.username).toBeVisible();
  }

  async send(username: string, password = PASSWORD): Promise<void> {
    await this.username.fill(username);
    await this.password.fill(password);
    await this.submit.click();
  }

  /** Ends on the dashboard, with the user's data open. */
  async logIn(username: string): Promise<void> {
    await this.send(username);
    await expect(this.page).toHaveURL('/dashboard');
  }
}
