// The page tests in WebKit and Firefox, for `npm run test:engines`.
import { existsSync } from 'node:fs';
import { playwright } from '@vitest/browser-playwright';
import { firefox, webkit } from 'playwright';
import { defineConfig } from 'vitest/config';
import { patient, patientStart, plainLine } from '../../vitest.config.ts';
import { debian } from './debian.ts';

/** Runs in the page around the frame of the tests. */
const aroundTests = `
  // Playwright can't click in Debian's Firefox if the frame has a transform, even one that changes nothing.
  document.head.insertAdjacentHTML('beforeend', '<style>:has(> iframe) { transform: none !important }</style>');
  // A test that tabs out of the frame, on either side, needs something that takes the focus and gives it back.
  // Otherwise the browser's own buttons take it, and keep it for the rest of the run.
  for (const side of ['afterbegin', 'beforeend'])
    document.body.insertAdjacentHTML(side, '<button onfocus="frames[0].focus()"></button>');
`;

/**
 * Makes one Vitest project for each engine, so that both run the same page tests at the size of a
 * phone. Each project uses Playwright's own build if it is there, and Debian's browser otherwise.
 * The choice is made here, when the configuration loads, so a browser has to be installed before
 * Vitest starts.
 */
export default defineConfig({
  test: {
    reporters: ['default', plainLine],
    silent: 'passed-only',
    browser: patientStart,
    projects: [webkit, firefox].map((engine) => {
      // Decides several settings that belong together: Debian's browsers need the other provider,
      // the helpers of `page.ts` in each test file, and the script around the frame.
      const isDebian = !existsSync(engine.executablePath());
      // Also the name of the project, which `run.ts` passes with `--project`, and part of the
      // cache's path, so that the two engines don't write to the same one.
      const name = engine.name() as 'webkit' | 'firefox';
      return {
        cacheDir: `node_modules/.vite-${name}`,
        optimizeDeps: { entries: ['src/**/*.page.{test,bench}.ts'] },
        test: {
          ...patient,
          name,
          include: ['src/**/*.page.test.ts'],
          // Its `vi.mock` needs Playwright's `route`.
          exclude: isDebian && name === 'webkit' ? ['src/playing/game/many-games.page.test.ts'] : [],
          setupFiles: ['src/foundation/input/delegator.ts', ...(isDebian ? ['test/engines/page.ts'] : [])],
          maxWorkers: '40%', // both engines run at the same time
          browser: {
            enabled: true,
            headless: true,
            ui: false,
            screenshotFailures: false,
            provider: isDebian ? debian : playwright(),
            orchestratorScripts: isDebian ? [{ content: aroundTests }] : [],
            instances: [{ browser: name, viewport: { width: 412, height: 800 } }],
          },
        },
      };
    }),
  },
});
