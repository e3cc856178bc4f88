/*
 * Checks how `ConfirmService` builds its question from translations and what it makes of the way a
 * dialog ends. `asking` gives the service a fake modal that closes at once with a fixed answer and
 * role, and records the options of each dialog. The tests then compare the returned value, or call
 * the recorded callbacks as the dialog would.
 */
import { ModalController } from '@ionic/angular/modal-controller';
import { provideTranslateService, TranslateLoader } from '@ngx-translate/core';
import { of } from 'rxjs';
import { expect, it } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { platformProviders } from '../../../testing/platform';
import type { Answer, Confirmation } from './confirm-dialog.component';
import { ConfirmService } from './confirm.service';

/**
 * The groups differ on purpose: `submit` names its buttons no and yes, `template` cancel and ok,
 * and `approve` has none, so the outer `buttons` must step in.
 */
const texts = {
  buttons: { cancel: 'Cancel', ok: 'Ok' },
  plan: {
    submit: { title: 'Submit {{ name }}', message: 'Sure?', buttons: { no: 'Not yet', yes: 'Submit' } },
    template: { title: 'Save week', name: 'Template name', buttons: { cancel: 'Back', ok: 'Save' } },
    approve: { title: 'Approve' },
  },
};

interface Dialog {
  componentProps: { question: Confirmation; typed: (text: string) => void };
  canDismiss: (data: unknown, role?: string) => Promise<boolean>;
}

/** Answers every question in the same way. */
function asking(answer?: Answer, role?: string) {
  const opened: Dialog[] = [];
  const modal = {
    present: async () => undefined,
    querySelector: () => null,
    // Resolves without waiting for a user, so each call to the service runs through to its result.
    onWillDismiss: async () => ({ data: answer, role }),
    addEventListener: () => undefined,
    contains: () => false,
    ownerDocument: { activeElement: null },
  };
  const confirm = createInjector([
    ...platformProviders(),
    provideTranslateService({
      fallbackLang: 'en',
      loader: { provide: TranslateLoader, useValue: { getTranslation: () => of(texts) } },
    }),
    { provide: ModalController, useValue: { create: async (dialog: Dialog) => (opened.push(dialog), modal) } },
  ]).get(ConfirmService);
  return { confirm, opened };
}

it.each([
  ['plan.submit', { title: 'Submit May', message: 'Sure?', buttons: { no: 'Not yet', yes: 'Submit' } }],
  ['plan.template', { title: 'Save week', message: '', buttons: { no: 'Back', yes: 'Save' } }],
  ['plan.approve', { title: 'Approve', message: '', buttons: { no: 'Cancel', yes: 'Ok' } }],
])('asks with the texts that the group "%s" has', async (key, question) => {
  // An empty text still counts as a yes: the answer object decides, not what it holds.
  const { confirm, opened } = asking({ text: '' });
  expect(await confirm.askFor(key, { parameters: { name: 'May' } })).toBe(true);
  expect(opened[0].componentProps.question).toMatchObject(question);
  expect(await asking().confirm.askFor(key)).toBe(false);
});

it('gives the text that was typed, and lets no slip throw it away', async () => {
  const { confirm, opened } = asking({ text: 'Short week' });
  expect(await confirm.askText('plan.template', { label: 'plan.template.name' })).toBe('Short week');
  expect(await asking().confirm.askText('plan.template', { label: 'plan.template.name' })).toBeUndefined();
  // Only the first dialog is in this list, as each call of `asking` has its own.
  const [{ componentProps, canDismiss }] = opened;
  expect(await canDismiss(undefined, 'backdrop')).toBe(true);
  componentProps.typed('Short');
  // Once something is typed, a tap on the backdrop is refused, while closing without a role still
  // works.
  expect([await canDismiss(undefined, 'backdrop'), await canDismiss(undefined)]).toEqual([false, true]);
});

it('tells a no from a slip where both buttons lead on', async () => {
  // Only the role separates the last two, since neither carries an answer: "no" gives false,
  // "backdrop" gives undefined.
  const answers = [asking({ text: '' }), asking(undefined, 'no'), asking(undefined, 'backdrop')].map(({ confirm }) =>
    confirm.askEither('plan.submit'),
  );
  expect(await Promise.all(answers)).toEqual([true, false, undefined]);
});
