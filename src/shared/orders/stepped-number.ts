import { linkedSignal, type Signal } from '@angular/core';

export interface SteppedNumber {
  /** What the user sees: what he has chosen last, or what the screen has stored. */
  readonly shown: Signal<number>;
  /** With `waits` the old number stands until the screen hands back the new one. */
  tell(number: number, waits?: boolean): void;
}

/**
 * A number that taps change faster than its screen stores it: the screen hands back earlier steps while the user has
 * gone on. For field initialisers.
 */
export function steppedNumber(
  given: () => number | null | undefined,
  changed: (number: number) => void,
): SteppedNumber {
  /** The numbers that were told and that the screen has not handed back yet. */
  let told: number[] = [];
  const shown = linkedSignal<number, number>({
    source: () => given() ?? 0,
    computation: (stored, before) => {
      if (before && told.slice(0, -1).includes(stored)) return before.value;
      told = [];
      return stored;
    },
  });
  return {
    shown: shown.asReadonly(),
    tell: (number, waits = false) => {
      if (number === shown()) return;
      told.push(number);
      if (!waits) shown.set(number);
      changed(number);
    },
  };
}
