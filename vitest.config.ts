import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['src/**/*.spec.ts', 'dev-server/**/*.spec.ts'],
    setupFiles: ['testing/setup.ts'],
  },
});
