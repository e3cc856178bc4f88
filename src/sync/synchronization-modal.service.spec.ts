import { expect, it } from 'vitest';
import { createInjector } from '../../testing/injector';
import { TranslationService } from '../core/translation.service';
import { SynchronizationModalService } from './synchronization-modal.service';

it('shows the stage told last, however late the texts arrive', async () => {
  const arrivals: (() => void)[] = [];
  const translate = (key: string) => new Promise<string>((resolve) => arrivals.push(() => resolve(key.toUpperCase())));
  const progress = createInjector([{ provide: TranslationService, useValue: { translate } }]).get(
    SynchronizationModalService,
  );
  const start = progress.state;
  const told = ['fetch', 'done', 'late'].map((message) =>
    progress.setTotalProgressMessage({ model: 'Visits', message }),
  );
  arrivals[2]();
  await told[2];
  arrivals[0]();
  arrivals[1]();
  await Promise.all(told);
  progress.setPaginationData({ count: 50, currentPage: 2, total: 230 });
  expect(progress.state).toEqual({ ...start, totalProgressMessage: 'Visits - LATE', paginationText: '100 / 230' });

  const late = progress.setTotalProgressMessage({ model: 'Visits', message: 'done' });
  progress.reset();
  arrivals[3]();
  await late;
  expect(progress.state).toEqual(start);
});
