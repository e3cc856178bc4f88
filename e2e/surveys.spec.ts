/*
 * Two browser journeys answer surveys on a device and then ask the back end what arrived. The
 * first belongs to the phone project: it switches the network off, checks the products of a visit,
 * answers a survey, reopens the browser and goes online at the end, so the answers have to outlive
 * the page that took them. The second belongs to the tablet and covers a question that another
 * answer hides and a number out of range. Both look up their visit and survey through `Server`,
 * answer through `SurveyPage`, and poll the back end, since a synchronisation ends at no fixed
 * moment.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, test } from './fixtures';
import { setNetwork } from './network';
import { SurveyPage } from './pages/survey-page';
import { Server } from './server';

/**
 * The first is the `status_id` of a visit, the other two are an `owner_id`. An owner has to fit
 * the user whose device its test opens, or the visit in the address would be somebody else's.
 */
const [PLANNED, PLANNER, STORES] = [350001, 1022, 1021];
const INDIA = 101;
const NETHERLANDS = 152;

/**
 * The wait for the file chooser begins before the click and is awaited after it; the other way
 * round the event could pass unseen. The picture is a screenshot of the page itself, so a real PNG
 * is at hand without a file in the repository.
 */
async function takePhoto(page: Page, button: Locator): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await button.click();
  await (await chooser).setFiles({ name: 'shelf.png', mimeType: 'image/png', buffer: await page.screenshot() });
}

test('a store is checked and a survey with every kind of question answered offline', async ({
  isMobile,
  openBrowser,
  openDevice,
  request,
}) => {
  test.skip(!isMobile);
  const server = new Server(request);
  // Takes the last planned visit that the back end lists. Without one, `visit` is undefined and
  // the test stops at the address below.
  const visit = (await server.rows('visits', { owner_id: PLANNER, status_id: PLANNED })).at(-1)!;
  const [campaign] = await server.rows('campaigns', { name: 'Spring colours', country_id: INDIA });
  const [{ id: surveyId }] = await server.rows('surveys', { title: 'Shelf check', country_id: INDIA });
  // Opened three times: to answer, to see what was kept after leaving, and again after the
  // restart.
  const address = `/sfa-talu/visit-detail/survey-questions/${surveyId}/${visit.id}/${campaign.id}`;

  let context = await openDevice('planner.sfa');
  let [page] = context.pages();
  await setNetwork(page, 'offline');
  await page.goto(`/sfa-talu/visit-detail/availability-check/${visit.uuid}`);
  const cluster = page.locator('page-availability-check app-row').first();
  await cluster.getByRole('button').first().click();
  // Some text has to stand ahead of "Available": a row with that word alone does not match,
  // because `\S` already uses up its "A".
  await expect(cluster).toContainText(/^\s*\S.*Available/);
  await cluster.getByRole('button', { name: 'Take picture' }).click();
  const photo = page.locator('modal-cluster-photo');
  await takePhoto(page, photo.getByRole('button', { name: 'Take picture' }));
  // The preview shows that the app has taken the file in; `setFiles` itself does not wait for
  // that, and Save comes next.
  await expect(photo.locator('img')).toBeVisible();
  await photo.getByRole('button', { name: 'Save' }).click();
  await expect(photo).toBeHidden();
  await page.getByRole('button', { name: 'Complete Task' }).click();
  await expect(page.locator('page-availability-check')).toBeHidden();

  await page.goto(address);
  let survey = new SurveyPage(page);
  await survey.tick('Is our display in place?', 'Yes');
  await survey.type('Who set it up?', 'The owner');
  const photos = survey.question('Photo of the shelf');
  // Waiting for the count after each photo keeps the second from starting before the first is
  // shown. Two are taken and one is deleted, so one file is left to be sent.
  for (const count of [1, 2]) {
    await takePhoto(page, photos.getByRole('button', { name: 'Take a photo' }));
    await expect(photos.locator('img')).toHaveCount(count);
  }
  await photos.getByRole('button', { name: 'Delete' }).first().click();
  await page.locator('app-confirm-dialog').getByRole('button', { name: 'OK' }).click();
  await expect(photos.locator('img')).toHaveCount(1);
  // The decimal comma is part of the check: the back end has to hold "5,5" as it was typed, and
  // the "0" below has to count as an answer and not as an empty field.
  await survey.type('Shelf metres for our brands', '5,5');
  await survey.type('Cans on the shelf', '0');
  await survey.type('Our share of the shelf', '35');
  await survey.choose('Strongest competitor', 'Choose one', 'Farbwerk');
  await survey.tick('What do they promote?', 'Enamel', 'Wall paint');
  await survey.type('Their lowest price for white wall paint', '12');
  // The currency sits in the same question as the price, so both steps together fill one answer of
  // the fourteen.
  await survey.choose('Their lowest price for white wall paint', 'INR', 'USD');
  await survey.tick('Their staff in the store', 'Every day');
  await survey.question('Product to push next').getByRole('button', { name: 'Choose a product' }).click();
  const product = page.locator('modal-survey-product app-row').first();
  // Read while the window is open, to be compared with what the question shows after the restart.
  const productName = (await product.innerText()).trim();
  await product.getByRole('button').click();
  await survey.question('When do we come back?').getByRole('button').click();
  await page.locator('ion-modal').getByRole('button', { name: 'Select' }).click();
  // The picker's own date is taken, so the form of the date is checked and not its value.
  await expect(survey.question('When do we come back?')).toContainText(/\d{4}-\d\d-\d\d/);
  await survey.type('How well did the visit go?', '8');
  await survey.type('Remarks', 'Wants more blue');

  // The last answer is still being typed.
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await expect(survey.sheet).toBeHidden();
  await page.goto(address);
  // Fourteen questions were answered, the last being "Remarks". A lost last answer would leave 13
  // here.
  await expect(survey.sheet).toContainText('14 / 14');
  await expect(survey.question('Remarks').getByRole('textbox')).toHaveValue('Wants more blue');
  await survey.finalize();
  await expect(survey.sheet).toBeHidden();

  await context.close();
  context = await openBrowser();
  [page] = context.pages();
  await page.goto(address);
  // Locators belong to their page, and the old page went with its context, so the page object is
  // made anew.
  survey = new SurveyPage(page);
  await expect(survey.question('Product to push next')).toContainText(productName);
  await expect(survey.sheet.getByRole('button', { name: 'Finalize' })).toBeHidden();
  // Nothing has reached the back end yet, so what the page shows came from the device. It also
  // proves that no earlier response to this visit can satisfy the polls below.
  expect(await server.rows('survey_responses', { respondable_id: visit.id })).toEqual([]);

  await setNetwork(page, 'online');
  const response = () => server.rows('survey_responses', { respondable_id: visit.id });
  // The array has to match in length too: a second response for the visit would fail the test.
  await expect.poll(response, { timeout: 60_000 }).toMatchObject([{ complete: 1, campaign_id: campaign.id }]);
  const [{ uuid }] = await response();
  const answers = () => server.rows('survey_answers', { survey_response_uuid: uuid });
  // The response can arrive ahead of its answers, so their number is awaited before they are read.
  await expect.poll(async () => (await answers()).length, { timeout: 60_000 }).toBe(14);
  const given = (await answers()).map(({ answer }) => answer);
  // The order is left open. A single choice arrives as its label, "Farbwerk", while the two ticks
  // of one question arrive as a list of option keys.
  expect(given).toEqual(
    expect.arrayContaining(['true', '5,5', '0', 'Farbwerk', ['option_1', 'option_3'], 'Every day']),
  );
  // Finds the photo answer by its form: JSON text of a list with exactly one id of 36 characters.
  // Had the deleted photo stayed, the list would hold two ids and not match.
  const [list] = given.filter((answer) => /^\["[\w-]{36}"\]$/.test(String(answer)));
  const [left] = JSON.parse(String(list)) as string[];
  expect((await request.get(`/backends/api/api/attachments/${left}/download`)).headers()['content-type']).toBe(
    'image/png',
  );

  const checked = () => server.rows('account_product_cluster', { visit_id: visit.id, is_available: 1 });
  await expect.poll(checked, { timeout: 60_000 }).toMatchObject([{ checked_at: expect.any(String) }]);
  const [{ uuid: row }] = await checked();
  // The photo of the availability check hangs on the checked row by its uuid, apart from the photo
  // in the survey.
  await expect
    .poll(async () => (await server.rows('attachments', { related_model_uuid: row })).length, { timeout: 60_000 })
    .toBe(1);
});

test('the survey of a store is answered during one of its visits', async ({ isMobile, openDevice, request }) => {
  test.skip(isMobile);
  const server = new Server(request);
  const [{ id, uuid }] = await server.rows('surveys', { title: 'Store standard', country_id: NETHERLANDS });
  const begun = await server.rows('survey_responses', { survey_id: id });
  // Those of other journeys are not on this device.
  const today = new Date().toISOString().slice(0, 10);
  // Compared as text, which works for timestamps that begin with the year: "2030-05-06 08:00"
  // sorts after "2030-05-06" and is left out, while "2030-05-05 23:00" stays. The day is that of
  // UTC.
  const visits = (await server.rows('visits', { owner_id: STORES })).filter((row) => row['created_at']! < today);
  // A visit whose survey has a response is passed over, so a repeated run starts with an
  // unanswered one.
  const visit = visits.findLast((row) => !begun.some((response) => response['respondable_id'] === row.id))!;

  const context = await openDevice('stores.quorvane');
  const [page] = context.pages();
  await page.goto(`/surveys/survey-questions/${uuid}/${visit.id}/Visit/visits.detail`);
  const survey = new SurveyPage(page);
  const finalize = survey.sheet.getByRole('button', { name: 'Finalize' });
  await survey.tick('Is our display in place?', 'No');
  await expect(survey.question('Who set it up?')).toBeHidden();
  await survey.type('Shelf metres for our brands', '50');
  await survey.type('How well did the visit go?', '7');
  await expect(survey.question('Shelf metres')).toContainText('value out of range');
  // The 50 alone stands in the way: once it is 5, the survey can be finalized with no further
  // answer.
  await expect(finalize).toBeDisabled();
  await survey.type('Shelf metres for our brands', '5');
  await survey.finalize();
  await expect(survey.sheet).toBeHidden();

  const responses = () => server.rows('survey_responses', { respondable_id: visit.id });
  // This address names no campaign, unlike that of the first journey, and the response arrives
  // with 0 in its place.
  await expect.poll(responses, { timeout: 60_000 }).toMatchObject([{ complete: 1, campaign_id: 0 }]);
});
