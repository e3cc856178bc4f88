/*
 * Takes two photos for a surface offline, draws an arrow on one, swaps their order, and then
 * checks the result on the server down to a single pixel. The specification and its surface are
 * made through the server first, so that the page can be opened by their uuids. The point where
 * the arrow's head is drawn is worked out in the photo's own pixels before the window changes
 * size, and is used at the end to look for the arrow in the downloaded file.
 */
import { picture } from '../dev-server/picture';
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { addSpecification, openSpecification } from './pages/specification';
import { Server } from './server';

/**
 * The size the saved photo must still have at the end, and the measure for turning places on the
 * screen into places in the photo.
 */
const [WIDTH, HEIGHT] = [800, 600];

test('photos of a surface are taken, marked and put in order offline', async ({ isMobile, openDevice, request }) => {
  test.skip(isMobile, 'One draws on the tablet.');
  const server = new Server(request);
  const { specification } = await addSpecification(server, 'Camera mill');
  const [part] = await server.rows('specification_building_part', { specification_id: specification.id });
  const surface = await server.add('specification_surfaces', {
    owner_id: specification['owner_id'],
    specification_building_part_uuid: part.uuid,
    name: 'Cap',
  });
  const [page] = (await openDevice('specifier.quorvane')).pages();
  await openSpecification(page, 'Camera mill', true);
  await setNetwork(page, 'offline');
  await page.goto(`/specifications/detail/${specification.uuid}/surfaces/${surface.uuid}/photos`);
  await expect(page.getByRole('heading', { name: 'Photos for Cap' })).toBeVisible();

  await page.getByRole('button', { name: 'Add photos' }).click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Select from library' }).click();
  // Two different kinds, so that the photos can be told apart; setFiles wants each content as a
  // Buffer.
  const files = [1, 2].map((kind) => ({ name: `${kind}.png`, mimeType: 'image/png', buffer: Buffer.from(picture(kind)) })); // prettier-ignore
  await (await chooser).setFiles(files);
  const photos = page.locator('page-surface-photos app-card');
  await expect(photos.getByRole('img')).toHaveCount(2);

  await photos.first().getByRole('img').click();
  await page.getByRole('button', { name: 'Shapes' }).click();
  await page.getByRole('button', { name: 'Arrow' }).click();
  // Its head, in pixels of the photo.
  const shown = (await page.locator('canvas').first().boundingBox())!;
  // Scales a place on the canvas to the photo. On a canvas shown 400 wide the factor is 2, and
  // [228, 70] becomes [456, 140]. One factor serves both directions, which relies on the canvas
  // keeping the photo's proportions.
  const head = [228, 70].map((place) => Math.round((place * WIDTH) / shown.width));
  // Turning the device must not move what is drawn.
  await page.setViewportSize({ width: 768, height: 1024 });
  // Saving has to wait until the canvas has really taken its new width, or the turn would not be
  // tested.
  await expect.poll(async () => (await page.locator('canvas').first().boundingBox())!.width).not.toBe(shown.width);
  await page.getByRole('textbox', { name: 'Caption' }).fill('Rot');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(photos.first()).toContainText('Rot');
  // The marked photo was first; moving the other one ahead puts it last.
  await photos.last().getByRole('button', { name: 'Show earlier' }).click();
  await expect(photos.last()).toContainText('Rot');

  await setNetwork(page, 'online');
  const there = () => server.rows('attachments', { related_model_uuid: surface.uuid });
  await expect.poll(async () => (await there()).length, { timeout: 60_000 }).toBe(2);
  // Two rows on the server do not yet prove that captions and weights have arrived too, so the
  // order is read only after the app reports that it is in step.
  await expect(page.getByAltText('sync-ok')).toBeVisible();
  // In their order, which the second one leads now.
  const weightOf = ({ meta }: Record<string, unknown>) => (meta as { weight: number }[])[1].weight;
  // Sorted by ascending weight, the untouched photo comes first, with an empty caption, and the
  // marked one second.
  const [front, marked] = (await there()).sort((a, b) => weightOf(a) - weightOf(b));
  expect([front, marked].map(({ meta }) => (meta as { caption: string }[])[0].caption)).toEqual(['', 'Rot']);
  // This function runs inside the page, where the image can be decoded and drawn. It cannot see
  // the test's variables, so the uuid and the place are handed over as arguments.
  const { size, color } = await page.evaluate(
    async ([uuid, [x, y]]) => {
      const file = await fetch(`/backends/api/api/attachments/${uuid}/download`);
      const photo = await createImageBitmap(await file.blob());
      const canvas = new OffscreenCanvas(photo.width, photo.height).getContext('2d')!;
      canvas.drawImage(photo, 0, 0);
      // One pixel comes back as red, green, blue and opacity; the slice leaves out the opacity,
      // which would otherwise be the highest value and spoil the comparison below.
      return { size: [photo.width, photo.height], color: [...canvas.getImageData(x, y, 1, 1).data.slice(0, 3)] };
    },
    [marked.uuid, head] as const,
  );
  expect(size).toEqual([WIDTH, HEIGHT]);
  // If the highest of the three channels is below 60, all of them are dark. The limit leaves room
  // for a colour that is not quite pure black.
  expect(Math.max(...color), 'the arrow is black').toBeLessThan(60);
});
