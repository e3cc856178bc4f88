/*
 * Drives the stepper's protected methods directly, without rendering its template. `stored` plays
 * the screen that hands quantities back, and `told` collects what the component emits.
 */
import { runInInjectionContext, signal } from '@angular/core';
import { beforeEach, expect, it } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { QuantityStepperComponent } from './quantity-stepper.component';

interface Controls {
  shown(): number;
  isWrong(): boolean;
  step(step: 1 | -1): void;
  type(text: string): void;
  take(text: string): void;
}

const stored = signal<number>(0);
let told: number[];
let stepper: Controls;

beforeEach(() => {
  stored.set(6);
  told = [];
  const component = runInInjectionContext(createInjector(), () => new QuantityStepperComponent());
  // Replacing the inputs after construction works because the component calls them only when a
  // quantity is needed.
  Object.assign(component, { quantity: stored, pack: () => 6 });
  component.changed.subscribe((quantity) => told.push(quantity));
  stepper = component as unknown as Controls;
});

it('keeps what was tapped while a slow screen hands back earlier steps', () => {
  // 12 comes back as the latest number told, which empties the list of open ones. 18 comes back
  // when 24 was already told, so 24 stays and the next step gives 30.
  for (const answer of [undefined, 12, undefined, 18]) {
    if (answer) stored.set(answer);
    stepper.step(1);
  }
  expect(told).toEqual([12, 18, 24, 30]);
  stored.set(30);
  expect(stepper.shown()).toBe(30);
  // Nothing is open after 30 came back, so 12 now counts as a change from outside.
  stored.set(12);
  expect(stepper.shown()).toBe(12);
});

it('marks what is not whole packs, and gives the old quantity back for what is none', () => {
  stepper.take('10');
  expect([stepper.shown(), stepper.isWrong()]).toEqual([10, true]);
  for (const text of ['2.5', '-6', 'many', '']) stepper.take(text);
  expect([stepper.shown(), told]).toEqual([10, [10]]);
});

it('asks before it goes down to nothing', () => {
  stepper.step(-1);
  expect([told, stepper.shown()]).toEqual([[0], 6]);
  stored.set(0);
  expect(stepper.shown()).toBe(0);
});

it.each([
  ['2.7', [2]],
  ['1.200', [1200]],
  ['', [14, 6]],
  ['-3', [14, 6]],
  ['0', [0]],
])('tells whole numbers while they are typed, and ends with the old one where "%s" stands', (text, ends) => {
  const yes = () => true;
  Object.assign(stepper, { live: yes, cut: yes });
  // For the empty text "1" comes first, to show that the quantity from before the first key
  // returns: 6, not 1 or 14.
  for (const typed of text ? ['14', text] : ['1', '14', text]) stepper.type(typed);
  stepper.take(text);
  expect(told.slice(-ends.length)).toEqual(ends);
});
