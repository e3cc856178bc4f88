import { runInInjectionContext } from '@angular/core';
import { expect, it } from 'vitest';
import { createInjector } from '../../testing/injector';
import { NoticesService, type ErrorNotice } from '../core/notices.service';
import { ErrorNoticesComponent } from './error-notices.component';

it('says once what failed at several places, until it has worked at all of them or is closed', () => {
  const injector = createInjector();
  const notices = injector.get(NoticesService);
  const component = runInInjectionContext(injector, () => new ErrorNoticesComponent());
  const { shown, dismiss } = component as unknown as { shown(): ErrorNotice[]; dismiss(notice: ErrorNotice): void };
  const fail = (place: string, heading = 'Not sent') =>
    notices.showError({ key: heading, heading, place, logIds: [], lines: [] });
  for (const photo of ['1', '2', '3']) fail(photo);
  fail('order', 'Not accepted');
  const places = () => shown().map(({ place }) => place);
  expect(places()).toEqual(['3', 'order']);
  notices.endErrors(['3']);
  expect(places()).toEqual(['2', 'order']);
  dismiss.call(component, shown()[0]);
  expect(places()).toEqual(['order']);
});
