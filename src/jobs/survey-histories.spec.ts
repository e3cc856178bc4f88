import type { Injector } from '@angular/core';
import { expect, it, vi } from 'vitest';
import { createBackend, type Backend } from '../../dev-server/backend';
import type { Row } from '../../dev-server/table';
import { Device } from '../../testing/device';
import { record } from '../../testing/records';
import { FAULTS, randomNumbers } from '../../testing/sync-histories/actions';
import { clock } from '../core/clock';
import { DatabaseService } from '../database/database.service';
import { SurveyQuestionType } from '../database/entities/surveys/survey-question';
import { AttachmentType } from '../database/entities/system/attachment';
import { entityClassOf } from '../database/tables';
import { Files } from '../platform/files';
import { SurveyAnswerAttachmentService } from '../services/surveys/survey-answer-attachment.service';
import { SurveyAnswerService } from '../services/surveys/survey-answer.service';
import { SurveyResponseService } from '../services/surveys/survey-response.service';
import { SurveyResponseCascade } from './survey-cascades.service';

const USER = 'rep.quorvane';
const RESPONSE = 'response';
const TYPES = [SurveyQuestionType.TEXT, SurveyQuestionType.MULTIPLE_CHOICE_DROPDOWN, SurveyQuestionType.ATTACHMENT];

/** Somebody fills in one response on two devices, under faults and restarts. */
class SurveyHistory {
  private now = Date.UTC(2024, 4, 1, 10);
  private readonly random: () => number;
  private readonly backend: Backend = createBackend({ empty: true, now: () => this.now });
  private readonly devices = [new Device(this.backend), new Device(this.backend)];
  private readonly apps: Injector[] = [];
  private readonly survey: Row;
  private readonly questions: Row[];
  /** The photos that nobody deleted. */
  readonly photos = new Set<string>();

  constructor(seed: number) {
    this.random = randomNumbers(seed);
    const insert = (table: string, values: object) => this.backend.data.insert(table, record(table, values));
    this.survey = insert('surveys', {});
    this.questions = TYPES.map((type_id) => insert('survey_questions', { survey_id: this.survey.id, type_id }));
  }

  async live(length: number): Promise<void> {
    clock.now = () => this.now;
    for (const device of this.devices) {
      const app = await device.logIn(USER);
      const database = app.get(DatabaseService);
      await database.getRepository(entityClassOf('surveys')).save([this.survey]);
      await database.getRepository(entityClassOf('survey_questions')).save(this.questions);
      this.apps.push(app);
    }
    await this.apps[0].get(SurveyResponseService).upsertLocalP({ uuid: RESPONSE, survey_id: this.survey.id });
    await this.synchronise(this.apps[0]);
    await this.synchronise(this.apps[1]);
    const actions = [this.answer, this.answer, this.takePhoto, this.deletePhoto, this.send, this.synchronise];
    for (let step = 0; step < length; step++) {
      this.now += 1000 * (1 + this.whole(90));
      const place = this.whole(2);
      const action = this.whole(actions.length + 2);
      if (action < actions.length) await actions[action].call(this, this.apps[place]).catch(() => undefined);
      else if (action > actions.length) this.fail();
      else this.apps[place] = await this.devices[place].restart();
    }
  }

  /** The network is back and nobody types. */
  async settle(): Promise<void> {
    this.backend.faults.clear();
    for (let round = 0; round < 3; round++) {
      for (const [place, device] of this.devices.entries()) {
        this.now += 120_000;
        this.apps[place] = await device.restart();
        await this.synchronise(this.apps[place]);
      }
    }
  }

  end(): Promise<unknown> {
    return Promise.all(this.devices.map((device) => device.end()));
  }

  /** What each device shows, and the latest answers there. */
  async answers(): Promise<{ here: unknown[][]; there: unknown[] }> {
    const shown = async (app: Injector) => {
      expect(await app.get(SurveyResponseService).unsentUuids()).toEqual([]);
      const answers = await app.get(SurveyAnswerService).findLocalP();
      return this.questions.map(({ id }) => answers.filter((row) => row.survey_question_id === id).map(textOf));
    };
    const there = this.questions.map(({ id }) => {
      const answers = [...this.backend.data.table('survey_answers').where('survey_question_id', id)];
      return answers
        .sort((a, b) => (a.updated_at < b.updated_at ? 1 : -1))
        .slice(0, 1)
        .map(textOf);
    });
    return { here: [await shown(this.apps[0]), await shown(this.apps[1])], there };
  }

  async shownPhotos(): Promise<string[][]> {
    return Promise.all(
      this.apps.map(async (app) => {
        const ofPhotos = { survey_question_id: this.questions[2].id, deleted_at: null };
        const answers = await app.get(SurveyAnswerService).findLocalP(ofPhotos);
        const service = app.get(SurveyAnswerAttachmentService);
        const photos = answers.map(({ uuid }) => service.getSurveyAnswerAttachments(uuid));
        return (await Promise.all(photos)).flat().map(({ uuid }) => uuid);
      }),
    );
  }

  private whole(below: number): number {
    return Math.floor(this.random() * below);
  }

  private async save(app: Injector, place: number, answer: string): Promise<string> {
    const given = { survey_response_uuid: RESPONSE, survey_question_id: this.questions[place].id, answer };
    return (await app.get(SurveyAnswerService).upsertLocal([given]))[0].uuid;
  }

  private async answer(app: Injector): Promise<void> {
    const place = this.whole(2);
    await this.save(app, place, place ? JSON.stringify([`option_${this.whole(100)}`]) : `text ${this.whole(1e6)}`);
  }

  private async takePhoto(app: Injector): Promise<void> {
    const related_model_uuid = await this.save(app, 2, '');
    const file_path = `photo ${this.whole(1e9)}.jpg`;
    await app.get(Files).writeText(file_path, file_path);
    const photo = { related_model_uuid, survey_uuid: this.survey.uuid, type_id: AttachmentType.OTHER, file_path };
    this.photos.add((await app.get(SurveyAnswerAttachmentService).upsertLocalP({ ...photo, meta: '[]' })).uuid);
  }

  private async deletePhoto(app: Injector): Promise<void> {
    const photos = await app.get(SurveyAnswerAttachmentService).findLocalP();
    const photo = photos[this.whole(photos.length)];
    if (!photo) return;
    await app.get(SurveyAnswerAttachmentService).deleteP(photo);
    this.photos.delete(photo.uuid);
  }

  private async send(app: Injector): Promise<void> {
    await app.get(SurveyResponseCascade).push(RESPONSE);
  }

  private async synchronise(app: Injector): Promise<void> {
    await app.get(SurveyResponseService).synchronizeP();
    await app.get(SurveyAnswerAttachmentService).synchronizeP();
    await app.get(SurveyAnswerService).checkForSurveyAnswerAttachmentUpdatesP();
    await app.get(SurveyAnswerService).synchronizeP();
  }

  private fail(): void {
    const kind = FAULTS[this.whole(FAULTS.length)];
    // To a question for one row, and to a deletion, these are the back end's word that it is gone.
    const match = kind === 404 || kind === 422 ? 'PATCH' : '';
    this.backend.faults.add({ kind, match, after: this.whole(3), times: 1 + this.whole(2) });
  }
}

function textOf(row: object): string {
  const answer: unknown = Reflect.get(row, 'answer');
  return typeof answer === 'string' ? answer : JSON.stringify(answer);
}

it('leaves one answer to each question and loses no photo nor brings a deleted one back, whatever happened', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
  const { now } = clock;
  let kept = 0;
  for (let seed = 1; seed <= 25; seed++) {
    const history = new SurveyHistory(seed);
    try {
      await history.live(30);
      await history.settle();
      const { here, there } = await history.answers();
      expect(here, `seed ${seed}`).toEqual([there, there]);
      const [list] = there[2] as string[];
      for (const photos of [...(await history.shownPhotos()), (JSON.parse(list || 'null') as string[] | null) ?? []]) {
        expect(photos.sort(), `seed ${seed}`).toEqual([...history.photos].sort());
      }
      kept += history.photos.size;
    } finally {
      await history.end();
      clock.now = now;
    }
  }
  expect(kept).toBeGreaterThan(10);
}, 60_000);
