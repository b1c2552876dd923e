import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import type { Reporter } from 'vitest/node';
import { chromiumArgs, chromiumPath } from './tools/chromium.ts';

/** Closes the output with one plain line. A file that doesn't load and an error outside every test count as failed. */
export const plainLine: Reporter = {
  onTestRunEnd(modules, strayErrors) {
    const count = (state: 'passed' | 'failed' | 'skipped') =>
      modules.flatMap((module) => [...module.children.allTests(state)]).length;
    const broken = modules.filter((module) => module.errors().length > 0).length + strayErrors.length;
    const skipped = count('skipped') ? `, ${count('skipped')} skipped` : '';
    console.log(`\n${count('passed')} passed, ${count('failed') + broken} failed${skipped}`);
  },
};

/** On a busy machine everything takes many times as long: these limits are for what would never end. */
export const patient = { testTimeout: 300_000, hookTimeout: 60_000, expect: { poll: { timeout: 30_000 } } };

/** The same for the start of a browser. Vitest reads it only beside the projects. */
export const patientStart = { connectTimeout: 300_000 };

/** For tests that run in a page of Chromium. */
export const chromiumPage = {
  enabled: true,
  headless: true,
  screenshotFailures: false,
  provider: playwright({ launchOptions: { executablePath: chromiumPath(), args: chromiumArgs } }),
  instances: [{ browser: 'chromium' as const, viewport: { width: 412, height: 800 } }],
};

export default defineConfig({
  test: {
    reporters: ['default', plainLine],
    silent: 'passed-only',
    browser: patientStart,
    projects: [
      {
        test: {
          ...patient,
          name: 'logic',
          include: ['{src,service,tools}/**/*.test.ts'],
          exclude: ['**/*.page.test.ts'],
          environment: 'node',
          benchmark: { exclude: ['node_modules', '**/*.page.bench.ts'] },
        },
      },
      {
        // Find every dependency before the first test: a late find reloads the page in the middle of a test.
        optimizeDeps: { entries: ['src/**/*.page.{test,bench}.ts'] },
        test: {
          ...patient,
          name: 'page',
          include: ['src/**/*.page.test.ts'],
          setupFiles: 'src/foundation/input/delegator.ts', // the app always loads it, for taps
          benchmark: { include: ['src/**/*.page.bench.ts'] },
          browser: chromiumPage,
        },
      },
      {
        test: {
          ...patient,
          name: 'journeys',
          include: ['test/e2e/**/*.test.ts'],
          environment: 'node',
          globalSetup: 'test/e2e/build-gallery.ts',
          isolate: false, // so that the files of one worker share its browser
          // After the other kinds, and on half of the cores: each journey keeps a browser and a service busy.
          sequence: { groupOrder: 1 },
          maxWorkers: '50%',
        },
      },
    ],
  },
});
