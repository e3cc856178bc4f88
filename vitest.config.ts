import { defineConfig } from 'vitest/config';

// A day that the device takes for a time would be another one here, and the tests mean the same on each machine.
process.env['TZ'] = 'America/New_York';

export default defineConfig({
  test: {
    include: ['src/**/*.spec.ts', 'dev-server/**/*.spec.ts', 'scripts/**/*.spec.mjs'],
    // The app's log is worth reading only where a test failed.
    silent: 'passed-only',
    // A machine that also runs the build and a browser is slow.
    testTimeout: 30_000,
    hookTimeout: 30_000,
    setupFiles: ['testing/setup.ts'],
    // To load the framework anew for each file took half of the processor's time.
    isolate: false,
  },
});
