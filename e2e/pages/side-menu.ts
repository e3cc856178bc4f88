/*
 * Opens the side menu and leaves it by a screen, a synchronisation or a logout. Each of these
 * opens the menu itself, so it has to be closed when they are called.
 */
import { expect, type Locator, type Page } from '@playwright/test';

export class SideMenu {
  readonly panel: Locator;
  readonly entries: Locator;

  constructor(private readonly page: Page) {
    this.panel = page.locator('ion-menu');
    this.entries = this.panel.locator('nav ion-item');
  }

  async open(): Promise<void> {
    await this.page.getByRole('button', { name: 'Menu' }).click();
    await expect(this.entries.first()).toBeVisible();
  }

  /** Opens the menu and the screen behind the entry. */
  async goTo(entry: string): Promise<void> {
    await this.open();
    await this.entries.filter({ hasText: entry }).click();
    await expect(this.panel).toBeHidden();
  }

  /** A full synchronisation, to its end. */
  async synchronise(): Promise<void> {
    await this.open();
    await this.panel.getByRole('button', { name: 'Full Sync' }).click();
    // The sign of an earlier synchronisation may still be shown. Without this wait the next line
    // could pass on it, before the new run has ended.
    await expect(this.page.getByAltText('sync-ok')).toBeHidden();
    await expect(this.page.getByAltText('sync-ok')).toBeVisible({ timeout: 60_000 });
  }

  async logOut(): Promise<void> {
    await this.open();
    await this.panel.getByRole('button', { name: 'Logout' }).click();
  }
}
