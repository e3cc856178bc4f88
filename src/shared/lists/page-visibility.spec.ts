/*
 * Plays page events and the set-aside signal against a part that stands in a page, and checks what
 * it is told. Both callbacks push to one list, which splice empties at each look, so an
 * expectation covers only what came since the one before.
 */
import { DOCUMENT, ElementRef, runInInjectionContext, signal } from '@angular/core';
import { expect, it } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { pageVisibility, untilLeft } from './page-visibility';
import { SetAsideDirective } from './set-aside.directive';

const settle = () => new Promise((resolve) => setTimeout(resolve));

it('tells a part that it comes and goes, with its page and when it is set aside', async () => {
  const page = Object.assign(new EventTarget(), { contains: () => true });
  const appSetAside = signal(false);
  const injector = createInjector([
    { provide: DOCUMENT, useValue: page },
    { provide: ElementRef, useValue: { nativeElement: {} } },
    { provide: SetAsideDirective, useValue: { appSetAside } },
  ]);
  const told: string[] = [];
  const begin = runInInjectionContext(injector, () => {
    pageVisibility(
      () => told.push('enter'),
      () => told.push('leave'),
    );
    return untilLeft();
  });
  const setAside = async (isAside: boolean) => {
    appSetAside.set(isAside);
    await settle();
  };
  await setAside(true);
  await setAside(false);
  expect(told.splice(0)).toEqual(['leave', 'enter']);

  const work = begin();
  page.dispatchEvent(new Event('ionViewWillLeave'));
  // Work begun earlier is aborted, while a new beginning gets the signal of a fresh controller.
  expect([work.aborted, begin().aborted]).toEqual([true, false]);
  await setAside(true);
  page.dispatchEvent(new Event('ionViewWillEnter'));
  // The one leave is that of the page. Setting the part aside adds nothing once the page is gone,
  // and the page's return adds nothing while the part is aside.
  expect(told.splice(0)).toEqual(['leave']);
  await setAside(false);
  expect(told.splice(0)).toEqual(['enter']);

  const tell = (...events: string[]) => events.forEach((event) => page.dispatchEvent(new Event(event)));
  tell('ionViewWillLeave', 'ionNavDidChange');
  expect(told.splice(0), 'a swipe back that was given up').toEqual(['leave', 'enter']);
  // Once the page has fully left, a later navigation event no longer means a swipe given up.
  tell('ionViewWillLeave', 'ionViewDidLeave', 'ionNavDidChange');
  expect(told).toEqual(['leave']);
});
