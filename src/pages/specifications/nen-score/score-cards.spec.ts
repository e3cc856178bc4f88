/*
 * Runs the cards of a score against a local database on a simulated device. The setup stores one
 * score and two questions of the catalogue for its base, but no cards, so the cards first exist
 * only in memory. The tests then follow them through saving: with answers, with a failing
 * database, through the record editor, and after stored cards have arrived in between. What counts
 * is read from the database by the helper for stored rows.
 */
import { runInInjectionContext, type Injector } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBackend } from '../../../../dev-server/backend';
import { Device } from '../../../../testing/device';
import { keepHere } from '../../../../testing/local-rows';
import { DatabaseService } from '../../../database/database.service';
import { Nen2767DefectSeverity } from '../../../database/entities/specifications/nen2767-score-item';
import type { SpecificationNen2767Score } from '../../../database/entities/specifications/specification-nen2767-score';
import { SpecificationNen2767ScoreService } from '../../../services/specifications/specification-nen2767-score.service';
import { SpecificationNenScoreCardService } from '../../../services/specifications/specification-nen-score-card.service';
import { recordEditor } from '../../../shared/pages/record-editor';
import { JobQueueService } from '../../../sync/queue/job-queue.service';
import { ScoreCards } from './score-cards';

const { MINOR, SERIOUS } = Nen2767DefectSeverity;
const GENERAL = 'nenItems.form.scoreOption.general';
let device: Device;
let app: Injector;
let cards: ScoreCards;

beforeEach(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  device = new Device(createBackend({ empty: true }));
  app = await device.logIn('specifier.quorvane');
  await keepHere(app, 'specification_nen2767_scores', [{ uuid: 'wood', id: 3, specification_id: 7, base_id: 5 }]);
  await keepHere(app, 'nen2767_score_items', [
    { id: 1, base_id: 5, classification_id: MINOR, weight: 1, description: 'Dirt' },
    { id: 2, base_id: 5, classification_id: SERIOUS, weight: 2, description: 'Rot' },
  ]);
  // The same base as the two questions above, one minor and one serious. That is how two cards
  // come about without a stored one.
  const score = { uuid: 'wood', id: 3, base_id: 5 } as SpecificationNen2767Score;
  // The fields of the cards call inject, which works only inside an injection context.
  cards = runInInjectionContext(app, () => new ScoreCards(() => score));
  // The first read is asynchronous. Without this wait a test could ask for the first card of a
  // severity while the list is still empty.
  await vi.waitFor(() => expect(cards.rows()).toHaveLength(2));
});
afterEach(() => device.end());

/**
 * Reads past the cards object straight from the local table, and sorts by number so that the
 * expected order is fixed: the minor defect first, then the serious one.
 */
const stored = async () => {
  const rows = await app.get(SpecificationNenScoreCardService).findLocalP({});
  return rows.sort((a, b) => a.number! - b.number!).map((row) => [row.begin_score, row.begin_score_key, row.comment]);
};

it('stores all cards of a score with its first save, and none before', async () => {
  cards.answer(cards.of(SERIOUS)[0], { comment: 'At the sills' });
  // The answer shows at once in the rows and counts as a change, while the table is still empty.
  expect([cards.of(SERIOUS)[0].comment, cards.isChanged(), await stored()]).toEqual(['At the sills', true, []]);
  // Fails once only, so the same save can be repeated below. The answers are dropped only after a
  // successful write, hence the cards still count as changed after the error.
  vi.spyOn(app.get(DatabaseService), 'run').mockRejectedValueOnce(new Error('No room'));
  await expect(cards.save({ uuid: 'wood', serious: 2 })).rejects.toThrow('No room');
  expect([cards.isChanged(), await stored()]).toEqual([true, []]);

  await cards.save({ uuid: 'wood', serious: 2 });
  // The unanswered card is stored as well. Its key stays null because a condition of 0 fits no
  // extent.
  expect(await stored()).toEqual([[0, null, null], [0, null, 'At the sills']]); // prettier-ignore
  const score = await app.get(SpecificationNen2767ScoreService).findOneLocalP({ uuid: 'wood' });
  // The save passed only the uuid and one column, and the base of the score is still there
  // afterwards.
  expect([cards.isChanged(), score?.serious, score?.base_id]).toEqual([false, 2, 5]);
});

it('stores and sends the cards also where nobody has answered any, once', async () => {
  const service = app.get(SpecificationNen2767ScoreService);
  const save = vi.spyOn(cards, 'save');
  const editor = runInInjectionContext(app, () =>
    recordEditor({ service, alwaysEdited: true, leaves: 'at once', companions: cards }),
  );
  await editor.load('wood');
  // The second round must not write the cards again: the rows read after the first save have a
  // uuid, so hasNewRows() no longer holds, and nothing was typed. Hence the single call expected
  // below.
  for (let times = 1; times <= 2; times++) expect(await editor.save()).toBe('saved');
  expect([await stored(), save.mock.calls.length]).toEqual([[[0, null, null], [0, null, null]], 1]); // prettier-ignore
  expect(await app.get(JobQueueService).isOnQueue('single_sync_specification_nen2767_scores')).toBe(true);
});

// The stored cards come in after the answer was typed. The save reads them again first and lays
// the typed comment over the second card, while the first keeps its own. Begin condition 2 of the
// minor defect fits only the general extent, so that key is added. Condition 1 of the serious one
// fits three extents, so its key stays null.
it('lays the answers over cards that arrived meanwhile, and adds the extents that follow from them', async () => {
  cards.answer(cards.of(SERIOUS)[0], { comment: 'At the sills' });
  const common = { specification_nen2767_score_uuid: 'wood', specification_nen2767_score_id: 3 };
  await keepHere(app, 'specification_nen_score_cards', [
    { ...common, id: 1, nen2767_score_item_id: 1, number: 1, begin_score: 2, comment: 'From the phone' },
    { ...common, id: 2, nen2767_score_item_id: 2, number: 2, begin_score: 1 },
  ]);
  await cards.save({ uuid: 'wood' });
  expect(await stored()).toEqual([[2, GENERAL, 'From the phone'], [1, null, 'At the sills']]); // prettier-ignore
});
