/*
 * Checks the order of the folders and the ban on cycles with one small file for each case. All
 * files go to the linter in a single run, because a cycle shows only when both of its files are
 * there.
 */
import { expect, test } from 'vitest';
import { lintErrors } from './test-linter.ts';

/** Files with a single import each, and whether the check allows it. */
const IMPORTS: [file: string, source: string, allowed: boolean][] = [
  ['src/chess/a.ts', '../foundation/x.ts', true],
  ['src/chess/b.ts', '../ui/x.ts', false],
  ['src/board/view/a.ts', '../../chess/quality/x.ts', true],
  ['src/board/view/b.ts', '../../analysis/engine/x.ts', false],
  ['src/chess/quality/a.ts', '../x.ts', true],
  ['src/chess/quality/b.ts', '../../analysis/engine/x.ts', false],
  ['src/shell/a.test.ts', '../../service/x.ts', true],
  ['src/shell/b.ts', '../../service/x.ts', false],
  ['src/problems/there.ts', './back.ts', false],
  ['src/problems/back.ts', './there.ts', false],
];

test('the check refuses imports against the order of the folders, and cycles', () => {
  const errors = lintErrors(IMPORTS.map(([file, source]) => [file, `import '${source}';\n`]));
  // A set, so several errors in one file count once and their order does not matter.
  const refused = new Set(errors.map(({ file }) => file));
  expect(refused).toEqual(new Set(IMPORTS.filter(([, , allowed]) => !allowed).map(([file]) => file)));
});
