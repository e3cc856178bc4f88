import type { Page } from '@playwright/test';

/** Takes the device off the network, for the app and for nothing else. */
export const setNetwork = (page: Page, state: 'online' | 'offline') =>
  page.evaluate((value) => {
    localStorage.setItem('network', value);
    window.dispatchEvent(new Event('network'));
  }, state);
