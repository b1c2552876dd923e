// The simulated users of `npm run fuzz`.
import { defineConfig } from 'vitest/config';
import { chromiumPage } from '../../vitest.config.ts';

const lasting = { testTimeout: 0, hookTimeout: 60_000, diff: { contextLines: 0, expand: false } };

export default defineConfig({
  test: {
    onConsoleLog: (text) => text.startsWith('Seeds '),
    projects: [
      { test: { ...lasting, name: 'openings', include: ['tools/fuzz/openings.fuzz.ts'], browser: chromiumPage } },
      { test: { ...lasting, name: 'games', include: ['tools/fuzz/games.fuzz.ts'] } },
    ],
  },
});
