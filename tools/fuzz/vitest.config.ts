// The simulated users of `npm run fuzz`.
import { defineConfig } from 'vitest/config';
import { chromiumPage, patientStart } from '../../vitest.config.ts';

/** The users that run in a page of their own, and those of the built app with a service. */
export const IN_A_PAGE = ['openings', 'many-games'];
export const WITH_APP = ['games', 'problems', 'books'];

// A copy, because Vitest writes the project's name into it.
const ownPage = () => ({ ...chromiumPage, instances: chromiumPage.instances.map((each) => ({ ...each })) });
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
      ...IN_A_PAGE.map((name) => ({ test: { ...usersOf(name), browser: ownPage() } })),
      ...WITH_APP.map((name) => ({ test: usersOf(name) })),
    ],
  },
});
