import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['src/**/*.spec.ts', 'dev-server/**/*.spec.ts'],
    // The app's log is worth reading only where a test failed.
    silent: 'passed-only',
    setupFiles: ['testing/setup.ts'],
  },
});
