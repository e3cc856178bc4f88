import type { InputCustomEvent } from '@ionic/core';

/**
 * Puts the corrected text in place of what was typed into an `ion-input`, and gives it. The inner field changes at once:
 * the kit changes it only when it draws, which may be after the next key.
 */
export function correctInput(event: Event, correct: (typed: string) => string): string {
  const { target: field, detail } = event as InputCustomEvent;
  const typed = String(field.value ?? '');
  const text = correct(typed);
  if (text !== typed) {
    const inner = (detail as { event?: Event }).event?.target as HTMLInputElement | undefined;
    if (inner) inner.value = text;
    field.value = text;
  }
  return text;
}
