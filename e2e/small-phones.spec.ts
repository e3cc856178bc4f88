/*
 * Checks the layout in two tight cases: an order with little height left, and a date picker with
 * enlarged text. Both shrink the viewport and then measure real boxes in the page, as an element
 * can count as visible and still be cut off.
 */
import { expect, test } from './fixtures';
import { DirectOrderPage } from './pages/direct-order-page';
import { Server } from './server';

test.skip(({ isMobile }) => !isMobile, 'only phones are small');

test('an open keyboard leaves a small phone room for the quantity of an order', async ({ openDevice, request }) => {
  const [order] = await new Server(request).rows('direct_orders', { id: 1 });
  const [page] = (await openDevice('rep.sfa')).pages();
  await page.goto(`/sfa-talu/order-detail/${order.uuid}`);
  const { total, sheet } = new DirectOrderPage(page);
  await expect(total).toBeVisible();
  // The low height stands for the room that an open keyboard leaves. The total was visible before,
  // so its absence comes from this change.
  await page.setViewportSize({ width: 360, height: 300 });
  await expect(total).toBeHidden();
  await expect(sheet.getByRole('button', { name: 'Add Products' })).toBeVisible();
  const content = await sheet.locator('ion-content').boundingBox();
  // More than half of the 300 pixels must remain for the content.
  expect(content!.height).toBeGreaterThan(150);
});

test('the wheels of a date picker are whole where the phone enlarges all text', async ({ openDevice }) => {
  const [page] = (await openDevice('rep.quorvane')).pages();
  await page.setViewportSize({ width: 360, height: 640 });
  await page.goto('/activities');
  await page.addStyleTag({ content: 'body { text-size-adjust: 150% !important }' });
  await page.locator('page-activities').getByRole('button', { name: 'Create Visit' }).click();
  await page.getByRole('button', { name: 'Start Date' }).click();
  const wheels = page.locator('app-date-choice ion-picker-column');
  await expect(wheels).toHaveCount(3);
  // Gives the chosen texts that are cut off; an empty list means that all are whole.
  const cut = () =>
    wheels.evaluateAll((columns) => {
      const room = columns[0].closest('ion-picker')!.getBoundingClientRect();
      return columns.flatMap((column) => {
        const item = column.querySelector('.option-active')!;
        const row = item.getBoundingClientRect();
        // A range measures the text itself, which can be larger than the element around it. In a
        // row from 100 to 130, text from 98 to 134 is cut.
        const range = document.createRange();
        range.selectNodeContents(item);
        const text = range.getBoundingClientRect();
        // Height is judged by the row and width by the whole picker. Text without height is not
        // drawn yet and does not count as whole.
        const isWhole =
          text.height > 0 &&
          text.top >= row.top &&
          text.bottom <= row.bottom &&
          text.left >= room.left &&
          text.right <= room.right;
        return isWhole ? [] : [item.textContent];
      });
    });
  await expect.poll(cut).toEqual([]);
});
