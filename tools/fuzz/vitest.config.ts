// The simulated users of `npm run fuzz`.
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { DEVICES } from '../../test/e2e/keyboards.ts';
import { chromiumPage, patientStart } from '../../vitest.config.ts';
import { chromiumArgs, chromiumPath } from '../chromium.ts';

/** The users without a page, those that run in a page of their own, and those of the built app with a service. */
export const WITHOUT_PAGE = ['long-games'];
export const IN_A_PAGE = ['openings', 'many-games', 'editor'];
export const WITH_APP = ['games', 'problems', 'books', 'keyboard'];

// A copy, because Vitest writes the project's name into it.
const ownPage = () => ({ ...chromiumPage, instances: chromiumPage.instances.map((each) => ({ ...each })) });

/** Runs a simulated user once on each device, because the book editor depends on the device. */
const onEachDevice = () => ({
  ...chromiumPage,
  instances: Object.entries(DEVICES).map(([device, contextOptions]) => ({
    ...chromiumPage.instances[0],
    browser: 'chromium' as const,
    name: device,
    provider: playwright({ launchOptions: { executablePath: chromiumPath(), args: chromiumArgs }, contextOptions }),
  })),
});

const usersOf = (name: string) => ({
  name,
  include: [`tools/fuzz/${name}.fuzz.ts`],
  testTimeout: 0,
  hookTimeout: 60_000,
  diff: { contextLines: 0, expand: false },
});

export default defineConfig({
  test: {
    onConsoleLog: (text) => text.startsWith('Seeds '),
    browser: patientStart,
    projects: [
      ...IN_A_PAGE.map((name) => ({
        test: { ...usersOf(name), browser: name === 'editor' ? onEachDevice() : ownPage() },
      })),
      ...[...WITHOUT_PAGE, ...WITH_APP].map((name) => ({ test: usersOf(name) })),
    ],
  },
});
