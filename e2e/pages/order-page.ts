/*
 * Works an order screen by its visible texts: fields and quantities are found inside the sheet
 * that the base class locates, while the dialogs and lists that open over it are sought from the
 * page. A product has to be added before its quantity has a row to be found in. Saving is taken as
 * done once the app shows its message.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { RecordPage } from './record-page';

/** The order of an account. It has no view mode. */
export class OrderPage extends RecordPage {
  readonly handling: Locator;

  constructor(private readonly page: Page) {
    super(page, 'page-direct-order-detail');
    this.handling = this.field('Send to Order Handling').locator('ion-toggle');
  }

  async choose(label: string, choice: string): Promise<void> {
    await this.field(label).getByRole('button').click();
    await this.page.locator('app-choice-dialog').getByRole('button', { name: choice }).click();
  }

  async chooseWholesaler(): Promise<void> {
    await this.field('Wholesaler').getByRole('button').click();
    await this.page.locator('page-account-select-list-modal app-row').first().getByRole('button').click();
  }

  /** By the names of their groups. */
  async addProducts(groups: Record<string, string[]>): Promise<void> {
    await this.sheet.locator('app-order-lines').getByRole('button', { name: 'Add' }).click();
    const picker = this.page.locator('page-products');
    for (const [group, products] of Object.entries(groups)) {
      await picker.getByRole('button', { name: 'Product Group' }).click();
      await this.page.locator('page-product-groups').getByRole('button', { name: group }).click();
      // Ticks pile up over the groups, as the picker is confirmed once, after the last group.
      for (const product of products) await picker.getByRole('checkbox', { name: product, exact: true }).click();
    }
    await picker.getByRole('button', { name: 'Select' }).click();
  }

  quantity(product: string): Locator {
    return this.sheet.locator('app-order-lines app-row', { hasText: product }).getByRole('textbox');
  }

  /**
   * The inherited ending waits for an Edit button, which a screen without view mode does not
   * offer.
   */
  override async save(): Promise<void> {
    const told = this.page.getByText('The order was succesfully saved.');
    // That of an earlier save may still stand there.
    await expect(told).toHaveCount(0);
    await this.sheet.getByRole('button', { name: 'Save' }).click();
    await expect(told).toBeVisible();
  }
}
