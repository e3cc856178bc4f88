/*
 * Checks when a user may leave a screen, with real forms and a real leave service but fakes for
 * the question, the router, the popovers and the document. The fakes read variables that a test
 * changes between calls: `target` and `trigger` describe the navigation, `answer` is the reply to
 * a question, and `asked` collects the questions. Forms register themselves when they are built,
 * and that is how the service finds them.
 */
import { DOCUMENT, ElementRef, Injector, runInInjectionContext } from '@angular/core';
import { DefaultUrlSerializer, Router } from '@angular/router';
import { PopoverController } from '@ionic/angular/popover-controller';
import { beforeEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { platformProviders } from '../../../testing/platform';
import { closeOwnModal } from '../pickers/own-modal';
import { ConfirmService } from '../ui/confirm.service';
import { letGo } from '../ui/window-answer';
import { editedCopy, type EditedCopy } from './edited-copy';
import { LeaveScreenService } from './leave-screen.service';
import { UnsavedInputService, type OpenForm } from './unsaved-input.service';

/**
 * A parsed address like the router's own, since a form's `survives` is handed one and not a text.
 */
const address = (text: string) => new DefaultUrlSerializer().parse(text);

let injector: Injector;
let page: Document;
let answer: boolean;
let asked: string[];
let target: string;
let trigger: string;
let popover: { dismiss: () => void } | undefined;
let form: EditedCopy<{ name: string }>;

beforeEach(async () => {
  // The package has no types.
  const { JSDOM } = await import('jsdom' as string);
  page = new JSDOM().window.document;
  [answer, asked, target, trigger, popover] = [false, [], '/accounts', 'imperative', undefined];
  injector = createInjector([
    ...platformProviders(),
    { provide: ConfirmService, useValue: { askFor: async (key: string) => (asked.push(key), answer) } },
    { provide: DOCUMENT, useValue: page },
    { provide: PopoverController, useValue: { getTop: async () => popover } },
    { provide: Router, useValue: { currentNavigation: () => ({ finalUrl: address(target), trigger }) } },
  ]);
  // Built inside the injector because the form injects its services there. It stays unchanged in
  // most tests, so it raises no question.
  form = runInInjectionContext(injector, () => editedCopy({ values: () => ({ name: 'Ann' }), save: () => undefined }));
});

const leave = () => injector.get(LeaveScreenService).isAllowed();

it('asks only about what is changed, and throws it away only when told to', async () => {
  expect(await leave()).toBe(true);
  form.change('name', 'Bob');
  expect([await leave(), form.record().name]).toEqual([false, 'Bob']);
  answer = true;
  // Agreeing sets the name back to "Ann". The last call then finds nothing changed and asks no
  // third time.
  expect([await leave(), form.record().name, await leave()]).toEqual([true, 'Ann', true]);
  expect(asked).toEqual(['records.unsaved', 'records.unsaved']);
});

it('gives up a save that still waits, and asks about what was typed for it, unless it was taken away again', async () => {
  // This save ends only when its signal is aborted. If leaving did not abort it first, the wait
  // for running saves would never end.
  const waiting = (_: object, until: AbortSignal) =>
    new Promise((resolve) => until.addEventListener('abort', () => resolve(undefined)));
  const notes = runInInjectionContext(injector, () =>
    editedCopy<{ notes: string | null }>({ values: () => ({ notes: null }), save: waiting }),
  );
  notes.change('notes', 'Sold two');
  void notes.save();
  expect([await leave(), notes.isSaving(), asked.length]).toEqual([false, false, 1]);
  // An empty text and the stored null compare as equal, so this takes the change back and the
  // count of questions stays at 1.
  notes.change('notes', '');
  expect([await leave(), asked.length]).toEqual([true, 1]);
});

it('does not ask about what its modal has just closed with', async () => {
  let store = () => {};
  // Stands in for the modal and for the element inside it, so `closest` gives back the object
  // itself.
  const modal = { closest: () => modal, dismiss: () => undefined };
  const host = Injector.create({
    providers: [{ provide: ElementRef, useValue: { nativeElement: modal } }],
    parent: injector,
  });
  const notes = runInInjectionContext(host, () => {
    const close = closeOwnModal();
    const stored = new Promise<void>((resolve) => (store = resolve));
    return editedCopy({ values: () => ({ notes: '' }), save: () => stored.then(() => close()) });
  });
  notes.change('notes', 'Sold two');
  void notes.save();
  // Leaving starts while the save is still held up, and the save ignores the abort. The question
  // has to wait for it: once the modal is closing with the values, they no longer count as
  // unsaved, although they differ from the start.
  const left = injector.get(LeaveScreenService).mayGo([notes]);
  store();
  expect([await left, asked]).toEqual([true, []]);
});

it('keeps a form that its tabs share, and lets another save itself, with a question of its own if it cannot', async () => {
  const changed = vi.fn(() => true);
  const other = { isChanged: changed, isSaving: () => false, cancel: vi.fn() } as unknown as OpenForm;
  // Adds to the one shared `other` and registers it. The `onDestroy` given here never calls back,
  // so the form stays registered for the whole test.
  const open = (more: Partial<OpenForm>) =>
    injector.get(UnsavedInputService).watch(Object.assign(other, more), { onDestroy: () => () => undefined } as never);
  open({ survives: (url) => url.toString().startsWith('/specifications/detail/a') });
  target = '/specifications/detail/a/report';
  expect(await leave()).toBe(true);

  target = '/specifications';
  // Its own save succeeds and leaves nothing changed, so the user is not asked.
  const save = vi.fn(async () => changed.mockReturnValue(false));
  Object.assign(other, { leave: save, question: 'templateList.message.dialog.leavePage' });
  expect([await leave(), asked.length]).toEqual([true, 0]);
  changed.mockReturnValue(true);
  // Now the save runs but the form stays changed, so its own question is put, and the answer is
  // still no.
  save.mockImplementation(async () => changed);
  expect(await leave()).toBe(false);
  expect(asked).toEqual(['templateList.message.dialog.leavePage']);
});

it('closes what stands over the screen on the way back, and stays, but lets nothing hold it that slides away', async () => {
  const closed: string[] = [];
  // The order matters, as the last open modal in the document counts as the topmost.
  for (const id of ['below', 'top', 'gone']) {
    const window = Object.assign(page.createElement('ion-modal'), { id, className: 'show-modal' });
    page.body.append(Object.assign(window, { dismiss: () => (closed.push(id), letGo(window)) }));
  }
  // It is still in the document and comes last, yet the way back has to pass over it and reach
  // "top".
  letGo(page.querySelector('#gone') as HTMLIonModalElement);
  popover = { dismiss: () => (popover = undefined) };
  trigger = 'popstate';
  // The popover goes first, and no modal is touched while it is open.
  expect([await leave(), closed]).toEqual([false, []]);
  // Each step back closes one window and is refused: first "top", then "below". With nothing left,
  // the third may leave.
  expect([await leave(), await leave(), await leave()]).toEqual([false, false, true]);
  expect(closed).toEqual(['top', 'below']);
});
