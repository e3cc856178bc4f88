/*
 * Drives the order sheet in the browser for tests: products are added by name, then each line is
 * found again by that name to reach its quantity, discount or color. Methods that change something
 * wait for the visible result before they return, so a caller can go on at once. submit comes
 * last, as it closes the sheet the other methods work on.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { RecordPage } from './record-page';

/** The order of an account in Pellix SFA. It stores each change at once. */
export class DirectOrderPage extends RecordPage {
  readonly total: Locator;

  constructor(private readonly page: Page) {
    super(page, 'page-order-detail');
    this.total = this.sheet.locator('app-order-totals .value strong');
  }

  /**
   * Matches part of the text, so a name contained in another product's line finds both.
   */
  line(product: string): Locator {
    return this.sheet.locator('app-order-line', { hasText: product });
  }

  quantity(product: string): Locator {
    return this.line(product).getByRole('textbox', { name: 'Quantity' });
  }

  discount(product: string): Locator {
    return this.line(product).getByRole('textbox', { name: 'Discount' });
  }

  /** Quantities by the names of products. */
  async addProducts(products: Record<string, number>): Promise<void> {
    await this.sheet.getByRole('button', { name: 'Add Products' }).click();
    const picker = this.page.locator('add-products');
    for (const [name, quantity] of Object.entries(products)) {
      await picker.getByRole('searchbox').fill(name);
      await picker.locator('app-row', { hasText: name }).getByRole('textbox').fill(String(quantity));
    }
    // Tapped once after the loop, so the picker has to keep each quantity while the search moves
    // on.
    await picker.getByRole('button', { name: /^Add/ }).click();
    for (const name of Object.keys(products)) await expect(this.line(name)).toBeVisible();
  }

  async chooseColor(product: string, color: string): Promise<void> {
    await this.line(product).getByRole('button', { name: 'Select color' }).click();
    await this.page.locator('app-select-color app-row', { hasText: color }).getByRole('button').click();
    await expect(this.line(product)).toContainText(color);
  }

  async chooseShipTo(): Promise<void> {
    await this.field('Ship To').getByRole('button').click();
    const addresses = this.page.locator('app-select-ship-to');
    await addresses.getByRole('radio').first().click();
    await addresses.getByRole('button', { name: 'Select' }).click();
    await expect(addresses).toBeHidden();
  }

  async submit(): Promise<void> {
    await this.sheet.getByRole('button', { name: 'Submit Order' }).click();
    // Looked up inside the dialog, because 'Submit' also matches the sheet's 'Submit Order'.
    await this.page.locator('app-confirm-dialog').getByRole('button', { name: 'Submit' }).click();
    await expect(this.sheet).toBeHidden();
  }
}
