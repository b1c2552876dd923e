// The simulated users of `npm run fuzz`.
import { defineConfig } from 'vitest/config';
import { chromiumPage } from '../../vitest.config.ts';

// A copy, because Vitest writes the project's name into it.
const ownPage = () => ({ ...chromiumPage, instances: chromiumPage.instances.map((each) => ({ ...each })) });
const lasting = { testTimeout: 0, hookTimeout: 60_000, diff: { contextLines: 0, expand: false } };

export default defineConfig({
  test: {
    onConsoleLog: (text) => text.startsWith('Seeds '),
    projects: [
      { test: { ...lasting, name: 'openings', include: ['tools/fuzz/openings.fuzz.ts'], browser: ownPage() } },
      { test: { ...lasting, name: 'many-games', include: ['tools/fuzz/many-games.fuzz.ts'], browser: ownPage() } },
      { test: { ...lasting, name: 'games', include: ['tools/fuzz/games.fuzz.ts'] } },
      { test: { ...lasting, name: 'books', include: ['tools/fuzz/books.fuzz.ts'] } },
    ],
  },
});
