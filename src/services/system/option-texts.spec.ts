import { NEVER } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { createBackend } from '../../../dev-server/backend';
import { Device } from '../../../testing/device';
import { TranslationService } from '../../core/translation.service';
import { OptionTexts } from './option-texts.service';
import { StandardListService } from './standard-list.service';

const KEY = 'stdlistitems.selectiontaskscategory';

it('calls options without a translation what the back end calls them', async () => {
  const app = await new Device(createBackend({ empty: true })).logIn('rep.quorvane');
  const translation = app.get(TranslationService);
  translation.init(NEVER);
  translation.addTexts({ [`${KEY}.call`]: 'Phone call' });
  await app.get(OptionTexts).load();
  const options = (...values: string[]) =>
    values.map((value, id) => ({ uuid: `option-${id}`, id, type: 'SelectionTasksCategory', value }));
  const texts = (...names: string[]) => Promise.all(names.map((name) => translation.translate(`${KEY}.${name}`)));

  await app.get(StandardListService).upsertLocalP(options('Site visit', 'C++', 'C#'));
  await vi.waitFor(async () => expect(await texts('sitevisit', 'call')).toEqual(['Site visit', 'Phone call']));
  // Two options of one key: either name could be the wrong one.
  expect(await texts('c')).toEqual([`${KEY}.c`]);

  await app.get(StandardListService).upsertLocalP(options('Visit of a building site'));
  await vi.waitFor(async () => expect(await texts('sitevisit')).toEqual(['Visit of a building site']));
});
