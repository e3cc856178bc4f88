import { defineConfig } from '@playwright/test';
import { CHROMIUM_ARGS, findForJourneys } from './scripts/chromium';

const app = process.env['APP_FOLDER'] ?? 'dist/app/browser';

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  forbidOnly: true,
  // Generous, since a busy machine is no fault: the app itself waits up to four seconds for a file in use.
  timeout: 120_000,
  expect: { timeout: 20_000 },
  globalTimeout: 1_000_000,
  reporter: 'list',
  use: {
    launchOptions: { executablePath: findForJourneys(), args: CHROMIUM_ARGS },
    locale: 'en-GB',
    timezoneId: 'Europe/Berlin',
    screenshot: 'only-on-failure',
  },
  projects: [
    { name: 'phone', use: { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true } },
    { name: 'tablet', use: { viewport: { width: 1024, height: 768 }, hasTouch: true } },
  ],
  webServer: {
    command: `node --import tsx dev-server/main.ts --port 0 --static ${app}`,
    // Its free port reaches the tests as APP_PORT.
    wait: { stdout: /"port":\s*(?<app_port>\d+)/ },
  },
});
