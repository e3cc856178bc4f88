/*
 * Takes the focus from a row to a button outside the sheet, enters the page again and removes the
 * row, to see where the focus ends each time. The constructors of jsdom become globals because the
 * code under test makes its observers and its abort controller from globals.
 */
import { DOCUMENT, ElementRef, NgZone, runInInjectionContext } from '@angular/core';
import { afterEach, expect, it, vi } from 'vitest';
import { createInjector } from '../../../testing/injector';
import { focusOnEntering } from './page-focus';

afterEach(() => vi.unstubAllGlobals());

it('goes on at the heading when the row that was opened leaves the list after the way back', async () => {
  // The package has no types.
  const { JSDOM } = await import('jsdom' as string);
  const { window } = new JSDOM('<main><h1>Contacts</h1><button>Amélie</button></main><button>Back</button>');
  const { document } = window;
  for (const name of ['AbortController', 'MutationObserver']) vi.stubGlobal(name, window[name]);
  const sheet = document.querySelector('main');
  const [row, back] = document.querySelectorAll('button');
  const injector = createInjector([
    { provide: NgZone, useValue: {} },
    { provide: DOCUMENT, useValue: document },
    { provide: ElementRef, useValue: new ElementRef(sheet) },
  ]);
  runInInjectionContext(injector, focusOnEntering);

  row.focus();
  // This button is outside the main element, so the row stays the last place known in the sheet.
  back.focus();
  sheet.dispatchEvent(new window.Event('ionViewDidEnter', { bubbles: true }));
  expect(document.activeElement).toBe(row);
  row.remove();
  await vi.waitFor(() => expect(document.activeElement.localName).toBe('h1'));
});
